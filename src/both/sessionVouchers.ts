import type { LiveSession } from './contract/liveSessions'
import type { SessionVoucher } from './contract/clients'

const DAY = 24 * 3_600_000

/** From when on it is worth nothing. */
export const voucherEnds = ({ expirationDate, expirationDays, createdAt }: SessionVoucher) => {
  if (expirationDate) return new Date(expirationDate).getTime()
  return expirationDays && createdAt ? createdAt.getTime() + Number(expirationDays) * DAY : Infinity
}

type Paid = Pick<LiveSession, 'categorySession'>
const names = ({ categorySession }: SessionVoucher, session: Paid) =>
  !!categorySession?.some(({ _id }) => _id === session.categorySession?._id)

export const isWorthSomething = (voucher: SessionVoucher, now: Date) => {
  const { sessions, consumedSessions = 0, goToHistory } = voucher
  return !goToHistory && Number(consumedSessions) < Number(sessions) && voucherEnds(voucher) > now.getTime()
}

/** Whether a session can be paid with it now: one that names types of sessions pays for no others. */
export const isGoodFor = (voucher: SessionVoucher, session: Paid, now: Date) =>
  isWorthSomething(voucher, now) &&
  (!voucher.categorySession || !session.categorySession || names(voucher, session))

/** Those that can pay for the session, first the ones that are for its type alone. */
export const vouchersFor = (vouchers: readonly SessionVoucher[], session: Paid, now: Date) => {
  const good = vouchers.filter(voucher => isGoodFor(voucher, session, now))
  const named = good.filter(voucher => names(voucher, session))
  return [...named.toReversed(), ...good.filter(voucher => !named.includes(voucher))]
}
