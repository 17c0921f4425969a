import type { LiveSession } from './contract/liveSessions'
import type { SessionVoucher, VoucherContent } from './contract/vouchers'
import { daysAfter } from './days'

const twoDigits = (part: number) => String(part).padStart(2, '0')
const dayHere = (moment: Date) =>
  [moment.getFullYear(), twoDigits(moment.getMonth() + 1), twoDigits(moment.getDate())].join('-')

/**
 * The first day on which it is worth nothing any more. The server writes it where the client is; what was stored
 * without it goes by the days here.
 */
export const endDayOf = (voucher: SessionVoucher) => {
  const { endDay, expirationDate, expirationDays, renew, createdAt, waits } = voucher
  if (endDay) return endDay
  if (expirationDate) {
    const day = typeof expirationDate === 'string' ? expirationDate : dayHere(expirationDate)
    return renew ? daysAfter(day, 1) : day
  }
  return expirationDays && createdAt && !waits
    ? daysAfter(dayHere(createdAt), Number(expirationDays))
    : undefined
}

/** From when on it is worth nothing. */
export const voucherEnds = (voucher: SessionVoucher) => {
  if (voucher.endsAt) return voucher.endsAt.getTime()
  const day = endDayOf(voucher)
  return day ? new Date(`${day}T00:00`).getTime() : Infinity
}

export const usedOf = ({ consumedSessions = 0 }: SessionVoucher) => Number(consumedSessions)
export const isUsedUp = (voucher: SessionVoucher) => usedOf(voucher) >= Number(voucher.sessions)
export const isExpired = (voucher: SessionVoucher, now: Date) => voucherEnds(voucher) <= now.getTime()

/** Whether sessions can be paid with it; else it stands in the history. */
export const isWorthSomething = (voucher: SessionVoucher, now: Date) =>
  !voucher.goToHistory && !isUsedUp(voucher) && !isExpired(voucher, now)

type Paid = Pick<LiveSession, 'categorySession'>
const names = ({ categorySession }: SessionVoucher, session: Paid) =>
  !!categorySession?.some(({ _id }) => _id === session.categorySession?._id)

/** Whether a session can be paid with it now: one that names types of sessions pays for no others. */
export const isGoodFor = (voucher: SessionVoucher, session: Paid, now: Date) =>
  isWorthSomething(voucher, now) &&
  (!voucher.categorySession?.length || !session.categorySession || names(voucher, session))

/** Those that can pay for the session, first the ones that are for its type alone. */
export const vouchersFor = (vouchers: readonly SessionVoucher[], session: Paid, now: Date) => {
  const good = vouchers.filter(voucher => isGoodFor(voucher, session, now))
  const named = good.filter(voucher => names(voucher, session))
  return [...named.toReversed(), ...good.filter(voucher => !named.includes(voucher))]
}

/** What can be edited of a pack, as it is composed: a renewal or an end, never both. */
export const contentOf = (voucher: Partial<SessionVoucher>): VoucherContent => {
  const { name = '', sessions = '', categorySession, renew, expirationDate, expirationDays } = voucher
  const end = expirationDate && endDayOf(voucher as SessionVoucher)
  return {
    name,
    sessions: String(sessions),
    ...(categorySession?.length && {
      categorySession: categorySession.map(({ _id, name = '', color }) => ({
        _id,
        name,
        ...(color && { color }),
      })),
    }),
    ...(renew
      ? { renew }
      : end
        ? { expirationDate: end }
        : expirationDays && { expirationDays: String(expirationDays) }),
  }
}
