import type { SessionVoucher } from '@/both/contract/clients'
import { addDays, dayOf, today } from '@/core/helpers/days'

// Sizes are stored as they were typed, so some are texts.
const isUsedUp = ({ sessions, consumedSessions = 0 }: SessionVoucher) =>
  Number(sessions) === Number(consumedSessions)

/** The first day on which the voucher is worth nothing any more. */
const endOf = ({ expirationDate, expirationDays, createdAt }: SessionVoucher) => {
  if (expirationDate) return typeof expirationDate === 'string' ? expirationDate : dayOf(expirationDate)
  return expirationDays && createdAt ? dayOf(addDays(createdAt, Number(expirationDays))) : undefined
}

export const isCurrent = (voucher: SessionVoucher) => {
  const end = endOf(voucher)
  return !isUsedUp(voucher) && !(end && end <= today()) && !voucher.goToHistory
}

/** Nothing is left of any of them. */
export const allHistoryVouchers = (vouchers: readonly SessionVoucher[]) =>
  vouchers.length > 0 && vouchers.every(isUsedUp)
