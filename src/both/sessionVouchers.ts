import type { Client } from './contract/clients'
import type { LiveSession } from './contract/liveSessions'
import type { SessionVoucher, VoucherContent } from './contract/vouchers'
import { daysAfter } from './days'
import { present, type Complete } from './fields'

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

/** What people read and choose: the last day on which it can be used. */
export const lastDayOf = (voucher: SessionVoucher) => {
  const end = endDayOf(voucher)
  return end && daysAfter(end, -1)
}

/** From when on it is worth nothing. */
export const voucherEnds = (voucher: SessionVoucher) => {
  if (voucher.endsAt) return voucher.endsAt.getTime()
  const day = endDayOf(voucher)
  return day ? new Date(`${day}T00:00`).getTime() : Infinity
}

export const usedOf = ({ consumedSessions = 0 }: SessionVoucher) => Number(consumedSessions)
/** For how many sessions it pays in all. */
export const sessionsOf = ({ sessions, returnedSessions = 0 }: SessionVoucher) =>
  Number(sessions) + returnedSessions
export const leftOf = (voucher: SessionVoucher) => sessionsOf(voucher) - usedOf(voucher)
export const isUsedUp = (voucher: SessionVoucher) => leftOf(voucher) <= 0
export const isExpired = (voucher: SessionVoucher, now: Date) => voucherEnds(voucher) <= now.getTime()

/** Whether sessions can be paid with it; else it stands in the history. */
export const isWorthSomething = (voucher: SessionVoucher, now: Date) =>
  !voucher.goToHistory && !isUsedUp(voucher) && !isExpired(voucher, now)

export type Paid = Pick<LiveSession, 'date'> & { readonly categorySession?: { readonly _id: string } }
type ForTypes = Pick<SessionVoucher, 'categorySession'>
const names = ({ categorySession }: ForTypes, session: Paid) =>
  !!categorySession?.some(({ _id }) => _id === session.categorySession?._id)

/** One that names types of sessions pays for no others. */
export const isOfType = (voucher: ForTypes, session: Paid) =>
  !voucher.categorySession?.length || !session.categorySession || names(voucher, session)

const DAY = 24 * 3_600_000
/** A plan's pack holds to the end of the day on which the next one comes. Used up, it leaves that day to the next. */
const leavesToNext = (voucher: SessionVoucher, { date }: Paid) =>
  !!voucher.renew &&
  voucher.generatedBy === 'SUBPLAN' &&
  isUsedUp(voucher) &&
  voucherEnds(voucher) - date.getTime() <= DAY

/** Whether it holds on the day of the session: what comes later is paid by the pack of that time. */
export const isPaidOnItsDay = (voucher: SessionVoucher, session: Paid) =>
  !voucher.comesAt && voucherEnds(voucher) > session.date.getTime() && !leavesToNext(voucher, session)

/** Whether another one follows on it; since a moment is given, one that holds then. */
export const isRenewed = (voucher: SessionVoucher, at = 0) =>
  !!voucher.renew && !(voucher.renewsUntil && +voucher.renewsUntil <= Math.max(at, voucherEnds(voucher)))

const isToCome = (voucher: SessionVoucher, comesAt: Date, at: number) =>
  +comesAt <= at && at < (voucher.renew ? +(voucher.renewsUntil ?? Infinity) : voucherEnds(voucher))

/** The session comes when the pack has been renewed, or is there at all: the next one pays, as soon as it is there. */
const isPaidByNext = (voucher: SessionVoucher, session: Paid, now: Date) => {
  const at = session.date.getTime()
  if (voucher.comesAt) return isToCome(voucher, voucher.comesAt, at)
  const isInForce = !voucher.goToHistory && !isExpired(voucher, now)
  return isInForce && !isPaidOnItsDay(voucher, session) && isRenewed(voucher, at)
}

/** Whether a session can be paid with it, or with the one that renews it. */
export const isGoodFor = (voucher: SessionVoucher, session: Paid, now: Date) =>
  isOfType(voucher, session) &&
  (isPaidByNext(voucher, session, now) ||
    (isWorthSomething(voucher, now) && isPaidOnItsDay(voucher, session)))

type Held = Pick<
  Client['subscriptionData'],
  'sessionVouchers' | 'nextPacks' | 'status' | 'plan_id' | 'cancel_at_period_end' | 'current_period_end'
>
/** What comes with a plan is renewed as long as it is paid, and beyond that when the next payment is for the same plan. */
export const endOfRenewals = (
  { status, plan_id, cancel_at_period_end, current_period_end }: Held,
  planId?: string,
) => {
  const isPaid = !status || status === 'active' || status === 'trialing'
  const goesOn = isPaid && !cancel_at_period_end && (!plan_id || plan_id === planId)
  return goesOn ? undefined : (isPaid && current_period_end) || new Date(0)
}
/** The client's packs, each with how long it will be renewed as things stand. */
export const heldPacks = (held: Held) =>
  (held.sessionVouchers ?? []).map(voucher =>
    voucher.renew && voucher.generatedBy === 'SUBPLAN'
      ? { ...voucher, renewsUntil: endOfRenewals(held, voucher.sessionVoucherId) }
      : voucher,
  )
/** The same with those that are still to come. */
export const vouchersOf = (held: Held): SessionVoucher[] => [...heldPacks(held), ...(held.nextPacks ?? [])]

/** First the ones that are for the session's type alone. */
export const inTurnFor = (vouchers: readonly SessionVoucher[], session: Paid) => {
  const named = vouchers.filter(voucher => names(voucher, session))
  return [...named.toReversed(), ...vouchers.filter(voucher => !named.includes(voucher))]
}

/** Those that can pay for the session, in their turn. */
export const vouchersFor = (vouchers: readonly SessionVoucher[], session: Paid, now: Date) =>
  inTurnFor(
    vouchers.filter(voucher => isGoodFor(voucher, session, now)),
    session,
  )

/** Whether they come by the same renewal, or with the same product. */
export const isOneOf = (voucher: SessionVoucher, { renewalId, sessionVoucherId }: SessionVoucher) =>
  (!!renewalId && voucher.renewalId === renewalId) ||
  (!!sessionVoucherId && voucher.sessionVoucherId === sessionVoucherId)

/** What was passed to the history when it was used up is worth something again, once a session comes back. */
export const comesBack = (voucher: SessionVoucher, now: Date) =>
  !voucher.isPaidBack && !isExpired(voucher, now) && (!voucher.goToHistory || isUsedUp(voucher))

/**
 * Which pack gets back what was paid with one: itself, or the newest that renewed it. None, when all have ended, or its
 * money went back.
 */
export const heirOf = (vouchers: readonly SessionVoucher[], paidBy: string | undefined, now: Date) => {
  const payer = vouchers.find(({ id }) => id === paidBy)
  if (!payer || comesBack(payer, now)) return payer
  if (payer.isPaidBack) return undefined
  return vouchers.find(voucher => isOneOf(voucher, payer) && !voucher.goToHistory && !isExpired(voucher, now))
}

/** What can be edited of a pack, as it is composed: a renewal or an end, never both. */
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
  return present(content) as VoucherContent
}

/** What a pack holds, whenever it ends: the same in all packs of a renewal. */
export const worthOf = ({
  renew: _,
  expirationDate: __,
  expirationDays: ___,
  ...worth
}: VoucherContent): Omit<VoucherContent, 'renew' | 'expirationDate' | 'expirationDays'> => worth
