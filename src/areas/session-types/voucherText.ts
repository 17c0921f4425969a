import type { SessionVoucher } from '@/both/contract/clients'
import { voucherEnds } from '@/both/sessionVouchers'
import { SessionTypes } from '@/collections'
import { formatDateTimeZone } from '@/core/helpers/dateTime'
import { t } from '@/i18n'
import { nameOfType } from './choices'

const typesOf = ({ categorySession }: SessionVoucher) => {
  if (!categorySession) return t('clients.clientside.session.GOODFORALL')
  const types = SessionTypes.find({ _id: { $in: categorySession.map(({ _id }) => _id) } }).map(nameOfType)
  return types.length && t('clients.clientside.session.GOODFOR', { types: types.join(', ') })
}
const endOf = (voucher: SessionVoucher) => {
  const end = voucherEnds(voucher)
  if (end === Infinity) return t('clients.clientside.session.NOEND')
  return `${t('clients.clientside.session.UNTIL')} ${formatDateTimeZone(end)}`
}

/** What a voucher pays for, and until when. Whoever shows it follows the types of sessions. */
export const termsOfVoucher = (voucher: SessionVoucher) =>
  [typesOf(voucher), endOf(voucher)].filter(Boolean).join(' · ')
