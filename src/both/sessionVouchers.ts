/**
 * The rules for vouchers, with which clients pay for sessions: until when a voucher is valid, how many sessions are
 * left, when it is renewed, and which voucher pays for a session. The page and the server use these functions.
 */
import type { Client } from './contract/clients'
import type { LiveSession } from './contract/liveSessions'
import type { SessionVoucher, VoucherContent } from './contract/vouchers'
import { daysAfter } from './days'
import { removeUndefined, type Complete } from './fields'

const twoDigits = (part: number) => String(part).padStart(2, '0')
const localDay = (moment: Date) =>
  [moment.getFullYear(), twoDigits(moment.getMonth() + 1), twoDigits(moment.getDate())].join('-')

/**
 * Returns the first day on which a voucher is no longer valid. The server stores this day as `endDay`, in the client's
 * time zone. For old vouchers without `endDay`, the day is calculated in the time zone of this device.
 */
export const endDayOf = (voucher: SessionVoucher) => {
  const { endDay, expirationDate, expirationDays, renew, createdAt, waits } = voucher
  if (endDay) return endDay
  if (expirationDate) {
    const day = typeof expirationDate === 'string' ? expirationDate : localDay(expirationDate)
    return renew ? daysAfter(day, 1) : day
  }
  return expirationDays && createdAt && !waits
    ? daysAfter(localDay(createdAt), Number(expirationDays))
    : undefined
}

/** Returns the last day on which a voucher can be used. Users see and choose this day, not `endDayOf`. */
export const lastDayOf = (voucher: SessionVoucher) => {
  const end = endDayOf(voucher)
  return end && daysAfter(end, -1)
}

/** Returns the time at which a voucher expires, in ms. */
export const voucherEnds = (voucher: SessionVoucher) => {
  if (voucher.endsAt) return voucher.endsAt.getTime()
  const day = endDayOf(voucher)
  return day ? new Date(`${day}T00:00`).getTime() : Infinity
}

export const usedOf = ({ consumedSessions = 0 }: SessionVoucher) => Number(consumedSessions)
/** The total number of sessions of a voucher, including used sessions. */
export const sessionsOf = ({ sessions, returnedSessions = 0 }: SessionVoucher) =>
  Number(sessions) + returnedSessions
export const leftOf = (voucher: SessionVoucher) => sessionsOf(voucher) - usedOf(voucher)
export const isUsedUp = (voucher: SessionVoucher) => leftOf(voucher) <= 0
export const isExpired = (voucher: SessionVoucher, now: Date) => voucherEnds(voucher) <= now.getTime()

/**
 * Whether the client has lost the remaining sessions: the money was refunded, or a trainer has moved the voucher to the
 * history before it was used up. A voucher that was moved there when it was used up is not withdrawn. It becomes valid
 * again when it gets a session back, and its renewals go on.
 */
export const isWithdrawn = (voucher: SessionVoucher) =>
  !!voucher.isPaidBack || (!!voucher.goToHistory && !isUsedUp(voucher))

/** Whether a voucher can still pay for sessions. */
export const isUsable = (voucher: SessionVoucher, now: Date) =>
  !voucher.goToHistory && !isUsedUp(voucher) && !isExpired(voucher, now)

export type Paid = Pick<LiveSession, 'date'> & { readonly categorySession?: { readonly _id: string } }
type ForTypes = Pick<SessionVoucher, 'categorySession'>
const includesTypeOf = ({ categorySession }: ForTypes, session: Paid) =>
  !!categorySession?.some(({ _id }) => _id === session.categorySession?._id)

/** Whether a voucher is valid for the type of the session. Vouchers without types are valid for all. */
export const isOfType = (voucher: ForTypes, session: Paid) =>
  !voucher.categorySession?.length || !session.categorySession || includesTypeOf(voucher, session)

const DAY = 24 * 3_600_000
/**
 * Whether the session is on the last day of a used-up voucher of a plan. The next voucher of the plan begins on the
 * same day, and pays for the session.
 */
const isLeftToRenewal = (voucher: SessionVoucher, { date }: Paid) =>
  !!voucher.renew &&
  voucher.generatedBy === 'SUBPLAN' &&
  isUsedUp(voucher) &&
  voucherEnds(voucher) - date.getTime() <= DAY

/**
 * Whether the voucher is valid on the day of the session. If not, its next renewal may still pay for the session (see
 * `canPayFor`).
 */
export const isValidOnDayOf = (voucher: SessionVoucher, session: Paid) =>
  !voucher.comesAt && voucherEnds(voucher) > session.date.getTime() && !isLeftToRenewal(voucher, session)

/** Whether the voucher will be renewed. With `at` (in ms): whether it will still be renewed at that time. */
export const isRenewed = (voucher: SessionVoucher, at = 0) =>
  !!voucher.renew && !(voucher.renewsUntil && +voucher.renewsUntil <= Math.max(at, voucherEnds(voucher)))

const isFutureVoucherValidAt = (voucher: SessionVoucher, comesAt: Date, at: number) =>
  +comesAt <= at && at < (voucher.renew ? +(voucher.renewsUntil ?? Infinity) : voucherEnds(voucher))

/**
 * Whether the session will be paid by a voucher that the client gets later. This can be `voucher` itself or its
 * renewal.
 */
const isPaidByNext = (voucher: SessionVoucher, session: Paid, now: Date) => {
  const at = session.date.getTime()
  if (voucher.comesAt) return isFutureVoucherValidAt(voucher, voucher.comesAt, at)
  const isInForce = !isWithdrawn(voucher) && !isExpired(voucher, now)
  return isInForce && !isValidOnDayOf(voucher, session) && isRenewed(voucher, at)
}

/** Whether the voucher or its renewal can pay for the session. */
export const canPayFor = (voucher: SessionVoucher, session: Paid, now: Date) =>
  isOfType(voucher, session) &&
  (isPaidByNext(voucher, session, now) || (isUsable(voucher, now) && isValidOnDayOf(voucher, session)))

type Subscription = Pick<
  Client['subscriptionData'],
  'sessionVouchers' | 'nextPacks' | 'status' | 'plan_id' | 'cancel_at_period_end' | 'current_period_end'
>
/**
 * Returns when the vouchers of a plan stop being renewed, or undefined as long as the client keeps paying for the plan.
 */
export const endOfRenewals = (
  { status, plan_id, cancel_at_period_end, current_period_end }: Subscription,
  planId?: string,
) => {
  const isPaid = !status || status === 'active' || status === 'trialing'
  const willContinue = isPaid && !cancel_at_period_end && (!plan_id || plan_id === planId)
  return willContinue ? undefined : (isPaid && current_period_end) || new Date(0)
}
/** Returns the client's present vouchers. For vouchers of a plan, `renewsUntil` is calculated from the subscription. */
export const presentVouchersOf = (subscription: Subscription) =>
  (subscription.sessionVouchers ?? []).map(voucher =>
    voucher.renew && voucher.generatedBy === 'SUBPLAN'
      ? { ...voucher, renewsUntil: endOfRenewals(subscription, voucher.sessionVoucherId) }
      : voucher,
  )
/** Returns the client's present and future vouchers. */
export const vouchersOf = (subscription: Subscription): SessionVoucher[] => [
  ...presentVouchersOf(subscription),
  ...(subscription.nextPacks ?? []),
]

/**
 * Sorts vouchers in the order in which they pay. Vouchers that name the type of the session come before vouchers for
 * all types.
 */
export const sortForPayment = (vouchers: readonly SessionVoucher[], session: Paid) => {
  const named = vouchers.filter(voucher => includesTypeOf(voucher, session))
  return [...named.toReversed(), ...vouchers.filter(voucher => !named.includes(voucher))]
}

/** Returns the vouchers that can pay for the session. The first one pays. */
export const vouchersFor = (vouchers: readonly SessionVoucher[], session: Paid, now: Date) =>
  sortForPayment(
    vouchers.filter(voucher => canPayFor(voucher, session, now)),
    session,
  )

/** Whether two vouchers belong to the same series of renewals, or were included in the same product. */
export const isSameRenewal = (voucher: SessionVoucher, { renewalId, sessionVoucherId }: SessionVoucher) =>
  (!!renewalId && voucher.renewalId === renewalId) ||
  (!!sessionVoucherId && voucher.sessionVoucherId === sessionVoucherId)

/**
 * Whether a session can be returned to a voucher, for example when the client cancels in time. A used-up voucher
 * becomes valid again then.
 */
const canGetSessionBack = (voucher: SessionVoucher, now: Date) =>
  !isWithdrawn(voucher) && !isExpired(voucher, now)

/**
 * Returns the voucher that gets a canceled session back. This is the voucher that has paid for the session (`paidBy`)
 * or, if it has expired, one of its renewals. Undefined if all these vouchers have expired or were withdrawn, or if the
 * money was refunded.
 */
export const findRefundVoucher = (
  vouchers: readonly SessionVoucher[],
  paidBy: string | undefined,
  now: Date,
) => {
  const payer = vouchers.find(({ id }) => id === paidBy)
  if (!payer || canGetSessionBack(payer, now)) return payer
  if (payer.isPaidBack) return undefined
  return vouchers.find(voucher => isSameRenewal(voucher, payer) && canGetSessionBack(voucher, now))
}

/** Returns the fields of a voucher that can be edited. A voucher has either a renewal or an expiry, never both. */
export const contentOf = (voucher: Partial<SessionVoucher>): VoucherContent => {
  const { name = '', sessions = '', categorySession, renew, expirationDate, expirationDays } = voucher
  const end = renew || !expirationDate ? undefined : endDayOf(voucher as SessionVoucher)
  const types = categorySession?.map(({ _id, name = '', color }) => ({ _id, name, ...(color && { color }) }))
  const content: Complete<VoucherContent> = {
    name,
    sessions: String(sessions),
    categorySession: types?.length ? types : undefined,
    renew,
    expirationDate: end,
    expirationDays: renew || end || !expirationDays ? undefined : String(expirationDays),
  }
  return removeUndefined(content) as VoucherContent
}

/**
 * Returns the fields that a voucher has in common with its renewals: everything except the expiry and the renewal rule.
 */
export const sharedFieldsOf = ({
  renew: _,
  expirationDate: __,
  expirationDays: ___,
  ...shared
}: VoucherContent): Omit<VoucherContent, 'renew' | 'expirationDate' | 'expirationDays'> => shared
