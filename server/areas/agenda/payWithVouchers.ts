/**
 * Pays for places in sessions with the vouchers of the clients. If no voucher can pay for a place, the place waits.
 * Before every commit that changes sessions or vouchers, this file checks whether a voucher can pay for waiting places
 * now.
 */
import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher, UsedSession } from '@/both/contract/vouchers'
import { isSame } from '@/both/edits'
import { isOfType } from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { db, type ChangeOf } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { onUseByHand, removeUsedSession } from '../vouchers'
import { vouchersForSessions } from './vouchersForSessions'
import { payWith, type Booking, type Payment } from './placePayments'

const bookingOf = ({ participantsLog = [] }: LiveSession, clientId: string) =>
  participantsLog.find(booking => booking.clientId === clientId)
const sessionsOf = (clientId: string) =>
  db.LiveSessions.find({ participants: clientId, removed: { $ne: true } }, { sort: { date: 1 } })

const awaitsPayment = ({ awaitsVoucher, canceled }: Booking) => !!awaitsVoucher && !canceled
/** Returns the ids of the participants whose places still have to be paid with a voucher. */
export const clientsAwaitingVoucher = ({ participantsLog = [] }: LiveSession) =>
  participantsLog.filter(awaitsPayment).map(({ clientId }) => clientId)

/** Returns the client's sessions that still have to be paid with a voucher, the earliest first. */
export const sessionsAwaitingVoucher = (clientId: string) =>
  sessionsOf(clientId).filter(session => {
    const booking = bookingOf(session, clientId)
    return booking && awaitsPayment(booking)
  })

const NOT_WAITING: Payment = { awaitsVoucher: undefined, nextOfVoucherId: undefined }

/** Uses the vouchers of these clients to pay for their unpaid places. */
function payForSessions(clientIds: Iterable<string>) {
  const payments = new Map<string, Map<string, Payment>>()
  for (const clientId of clientIds) {
    for (const [session, { id, comesAt }] of vouchersForSessions(
      clientId,
      sessionsAwaitingVoucher(clientId),
    )) {
      if (comesAt) continue
      const paid = payments.get(session._id) ?? new Map()
      payments.set(session._id, paid.set(clientId, payWith(session, clientId, id)))
    }
  }
  for (const [sessionId, paid] of payments) {
    db.LiveSessions.change(sessionId, ({ participantsLog = [] }) => {
      for (const booking of participantsLog)
        if (paid.has(booking.clientId)) Object.assign(booking, NOT_WAITING, paid.get(booking.clientId))
    })
  }
}

/** Returns the data without `compliance` and `configChat`, which change every day and do not affect payments. */
const paymentDataOf = ({ compliance: _, configChat: __, ...terms }: Client['subscriptionData']) => terms

/** Returns the items of `before` that are missing in `after`, by id. */
const removedFrom = <T extends { readonly id: string }>(before: readonly T[], after: readonly T[]) => {
  const remaining = new Set(after.map(({ id }) => id))
  return new Map(before.filter(({ id }) => !remaining.has(id)).map(item => [item.id, item]))
}
const notPaidBack = (vouchers: readonly SessionVoucher[]) => vouchers.filter(({ isPaidBack }) => !isPaidBack)
const usesOf = (vouchers: readonly SessionVoucher[]) =>
  vouchers.flatMap(({ redeemDates = [] }) => redeemDates)

const NOT_PAID: Partial<Booking> = {
  voucherId: undefined,
  lateVoucherId: undefined,
  redeemId: undefined,
  wasLate: undefined,
}

/** Whether a session of the voucher that was used by hand can pay for a place in this session of the agenda. */
const suits = ({ categorySession: type }: UsedSession, voucher: SessionVoucher, session: LiveSession) =>
  isOfType({ categorySession: type ? [type] : voucher.categorySession }, session)

/**
 * Returns the payment with another session that was used by hand for the same day as `returned`, if it pays for no other
 * place. The team may have entered a session twice, or with the wrong voucher, and then gives one of them back.
 */
function payWithOtherUse(
  session: LiveSession,
  returned: UsedSession,
  vouchers: readonly SessionVoucher[],
  bookings: readonly Booking[],
): Payment | undefined {
  for (const voucher of vouchers) {
    const other = voucher.redeemDates?.find(
      use =>
        use.isByHand &&
        +use.sessionDate === +returned.sessionDate &&
        suits(use, voucher, session) &&
        !bookings.some(({ redeemId }) => redeemId === use.id),
    )
    if (other) return { voucherId: voucher.id, redeemId: other.id }
  }
  return undefined
}

/**
 * Updates the bookings of a client whose vouchers have changed from `before` to `after`. If a voucher was deleted or
 * refunded, the future sessions that it has paid have to be paid again. If a trainer has returned a used session to its
 * voucher, the place in this session becomes free of charge or, if the session was used by hand, unpaid again.
 */
function endPayments(
  clientId: string,
  before: readonly SessionVoucher[] = [],
  after: readonly SessionVoucher[] = [],
) {
  const lostVouchers = removedFrom(notPaidBack(before), notPaidBack(after))
  const returnedUses = removedFrom(usesOf(before), usesOf(after))
  if (!lostVouchers.size && !returnedUses.size) return
  const sessions = db.LiveSessions.find({ 'participantsLog.clientId': clientId })
  const bookings = sessions.map(session => bookingOf(session, clientId)!)
  for (const session of sessions) {
    const { voucherId, lateVoucherId, redeemId = '', canceled } = bookingOf(session, clientId)!
    const payer = voucherId ?? lateVoucherId
    const isLost = !!payer && lostVouchers.has(payer)
    if (!payer || (isLost ? session.date <= now() : !returnedUses.has(redeemId))) continue
    if (isLost) removeUsedSession(clientId, payer, redeemId)
    const used = returnedUses.get(redeemId)
    const isUnpaid = isLost || canceled || used?.isByHand
    const payment = (used?.isByHand && !canceled && payWithOtherUse(session, used, after, bookings)) || {
      awaitsVoucher: !!isUnpaid && !!session.useVoucher,
    }
    db.LiveSessions.change(session._id, draft => {
      Object.assign(bookingOf(draft, clientId)!, NOT_PAID, payment)
    })
  }
}

/**
 * Pays for an unpaid place with the session that a team member has used by hand for the same day. Otherwise, the place
 * would still be shown as unpaid, and the client could be charged twice. The day is in the team member's time zone, in
 * which the agenda shows the session.
 */
onUseByHand((caller, clientId, voucher, used) => {
  const zone = zoneOf(caller.userId)
  const unpaid = sessionsAwaitingVoucher(clientId).find(
    session => +new Date(dayIn(zone, session.date)) === +used.sessionDate && suits(used, voucher, session),
  )
  if (!unpaid) return
  db.LiveSessions.change(unpaid._id, draft => {
    Object.assign(bookingOf(draft, clientId)!, NOT_WAITING, { voucherId: voucher.id, redeemId: used.id })
  })
})

/**
 * Returns the ids of the participants for whom a voucher has to be found. If the date or the type of the session has
 * changed, these are all participants who wait for a voucher. Otherwise, these are the participants who have just begun
 * to wait.
 */
function clientsToPayFor(before: LiveSession | undefined, after: LiveSession) {
  const waiting = clientsAwaitingVoucher(after)
  const isSameSession =
    !!before && +before.date === +after.date && before.categorySession?._id === after.categorySession?._id
  if (!isSameSession || !waiting.length) return waiting
  const known = new Set(clientsAwaitingVoucher(before))
  return waiting.filter(clientId => !known.has(clientId))
}

/** After every change of sessions or vouchers, pays for the places in sessions that wait for a voucher. */
export function payWithVouchers(changes: readonly ChangeOf<'LiveSessions' | 'Clients'>[]) {
  const clientIds = new Set<string>()
  for (const { collection, before, after } of changes) {
    if (!after) continue
    if (collection === 'LiveSessions') clientsToPayFor(before, after).forEach(id => clientIds.add(id))
    if (collection !== 'Clients' || !before) continue
    const { subscriptionData: dataBefore } = before
    const { subscriptionData: dataAfter } = after
    // Compares all data of the plan, not only the vouchers: after a change of the plan, another voucher may pay for a
    // session that is still unpaid.
    if (isSame(paymentDataOf(dataBefore), paymentDataOf(dataAfter))) continue
    endPayments(after._id, dataBefore.sessionVouchers, dataAfter.sessionVouchers)
    clientIds.add(after._id)
  }
  payForSessions(clientIds)
}
