/** Describes vouchers as text: renewal, expiry, origin, and the sessions that they can pay for. */
import type { GeneratedBy, RenewalRule, SessionVoucher, VoucherContent } from '@/both/contract/vouchers'
import { lastDayOf } from '@/both/sessionVouchers'
import { TWO_YEARS } from '@/both/voucherRenewal'
import { nameOfType } from '@/areas/session-types'
import { Addons, SessionTypes, SubscriptionPlans } from '@/collections'
import { formatDayInText, formatShortDay } from '@/core/helpers/dateTime'
import { dayToStore, today, type Day } from '@/core/helpers/days'
import { dayCount } from '@/core/helpers/numbers'
import { t, textsAfter } from '@/i18n'

export const voucherText = textsAfter('modals.addsessionvoucher')

export const nameOfVoucher = ({ name }: { name?: string }) => name || voucherText('DUMMYNAME')

type TypeCopy = NonNullable<SessionVoucher['categorySession']>[number]
/** Returns the current name of a session type or, if the type was deleted, the name that is stored in the voucher. */
export const nameOfTypeCopy = ({ _id, name = '' }: TypeCopy) =>
  nameOfType(SessionTypes.findOne(_id) ?? { name })

/** Returns the plural names of the weekdays, for example "lunes". Sunday is first. */
export const weekdays = () => voucherText('WEEKDAYS').split('_')

const durationText = (number: number, period: RenewalRule['renewPeriod']) => {
  const unit = voucherText(
    period === 'weeks' ? (number === 1 ? 'WEEK' : 'WEEKS') : number === 1 ? 'MONTH' : 'MONTHS',
  )
  return `${number} ${unit}`
}

/**
 * Says when a voucher renews: "cada 2 semanas, los lunes, durante 6 meses". If the voucher comes from a plan that will
 * end, the text also contains the end: "hasta el 31/03/2027".
 */
export const renewalText = ({ renew, renewsUntil, generatedBy }: SessionVoucher, isWithoutDay?: boolean) => {
  const { renewEveryNumber, renewPeriod, renewOn, renewForNumber, renewForPeriod } = renew!
  const count = Number(renewEveryNumber)
  const every =
    renewPeriod === 'weeks'
      ? (['EVERYWEEK', 'EVERYWEEKS'] as const)
      : (['EVERYMONTH', 'EVERYMONTHS'] as const)
  const on =
    renewPeriod === 'weeks'
      ? voucherText('RENEWALWEEK', { day: weekdays()[Number(renewOn)] })
      : voucherText('RENEWALMONTH', { day: renewOn })
  const during =
    renewForNumber &&
    renewForPeriod &&
    `${voucherText('RENEWALFOR').toLowerCase()} ${durationText(Number(renewForNumber), renewForPeriod)}`
  const until =
    renewsUntil &&
    generatedBy === 'SUBPLAN' &&
    voucherText('RENEWSUNTIL', { date: formatShortDay(renewsUntil) })
  return [voucherText(every[count === 1 ? 0 : 1], { count }), renewOn && !isWithoutDay && on, during, until]
    .filter(Boolean)
    .join(', ')
}

/** Says until when a voucher can be used, as a label and a date. Some labels have no date. */
export const expiryText = (voucher: SessionVoucher): [label: string, value?: string] => {
  if (voucher.waits && !voucher.expirationDate) return [voucherText('WAITS')]
  if (voucher.comesAt) return [voucherText('COMES'), formatDayInText(voucher.comesAt)]
  const lastDay = lastDayOf(voucher)
  if (lastDay) return [`${voucherText('LASTDAY')}:`, formatDayInText(lastDay as Day)]
  const { expirationDays: days, generatedBy } = voucher
  if (days)
    return [
      // A voucher of an add-on expires some days after the purchase. A voucher of a plan expires some days after the
      // payment that includes the voucher.
      voucherText(generatedBy === 'ONETIME' ? 'ENDSAFTERBUY' : 'ENDSAFTER', { days: dayCount(Number(days)) }),
    ]
  // The text of a renewal (`renewalText`) already says how long the voucher can be used.
  return [voucher.renew ? '' : voucherText('NOEXPIRATIONDATE')]
}

const typesOf = ({ categorySession }: Pick<SessionVoucher, 'categorySession'>) => {
  if (!categorySession?.length) return t('clients.clientside.session.GOODFORALL')
  const types = categorySession.map(nameOfTypeCopy).filter(Boolean)
  return types.length && t('clients.clientside.session.GOODFOR', { types: types.join(', ') })
}

/**
 * Tells buyers for which types the sessions can be used, how often they get them, and until when they can use them:
 * "Para Yoga · cada mes · las sesiones no se acumulan", "Para cualquier tipo de sesión · una sola vez · Último día:
 * miércoles, 31 mar 2027". The component that shows this text must subscribe to the session types.
 */
export const termsOfOffer = (voucherOffer: VoucherContent, generatedBy: GeneratedBy) => {
  const voucher = { ...voucherOffer, id: '', generatedBy }
  const isPlan = generatedBy === 'SUBPLAN'
  const times = voucherOffer.renew
    ? [
        renewalText({ ...voucher, renew: { ...(!isPlan && TWO_YEARS), ...voucherOffer.renew } }, true),
        voucherText('UNUSEDEXPIRE'),
      ]
    : [isPlan && voucherText('ONLYONCE'), expiryText(voucher).filter(Boolean).join(' ')]
  return [typesOf(voucherOffer), ...times].filter(Boolean).join(' · ')
}

/** Says whether the voucher was given manually, or which product included it. */
export const originText = ({
  generatedBy,
  sessionVoucherId,
}: SessionVoucher): [label: string, value: string] => {
  if (!generatedBy) return [voucherText('GENERADO'), voucherText('GENERADOHAND')]
  const isPlan = generatedBy === 'SUBPLAN'
  const product = sessionVoucherId && (isPlan ? SubscriptionPlans : Addons).findOne(sessionVoucherId)
  const kind = voucherText(isPlan ? 'GENERADOSUBSCRIPTION' : 'GENERADOONETIME')
  return [voucherText('GENERADOBY'), product ? `${kind} - ${product.name}` : kind]
}

/**
 * Says that upcoming bookings need another voucher if this one is deleted. Empty if it has paid for none. To be added
 * to the question before the voucher is deleted. Ignores the sessions of today: most of them were used by hand.
 */
export const lostPaymentsText = ({ redeemDates = [] }: SessionVoucher) =>
  redeemDates.some(({ sessionDate }) => sessionDate > dayToStore(today()))
    ? ` ${voucherText('LOSESPAYMENTS')}`
    : ''

/**
 * Says which session types the voucher can pay for, and until when. The component that shows this text must subscribe
 * to the session types.
 */
export const termsOfVoucher = (voucher: SessionVoucher) =>
  [typesOf(voucher), expiryText(voucher).filter(Boolean).join(' ')].filter(Boolean).join(' · ')
