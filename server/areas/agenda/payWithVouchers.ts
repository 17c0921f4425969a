/**
 * Pays for places in sessions with the vouchers of the clients. If no voucher can pay for a place, the place waits.
 * Before every commit that changes sessions or vouchers, this file checks whether a voucher can pay for waiting places
 * now.
 */
import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher } from '@/both/contract/vouchers'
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

const idsOfPaid = (vouchers: readonly SessionVoucher[]) =>
  vouchers.flatMap(({ id, isPaidBack }) => (isPaidBack ? [] : id))
const usesOf = (vouchers: readonly SessionVoucher[]) =>
  vouchers.flatMap(({ redeemDates = [] }) => redeemDates.map(({ id }) => id))
const removedIds = (before: readonly string[], after: readonly string[]) => {
  const remaining = new Set(after)
  return new Set(before.filter(id => !remaining.has(id)))
}

const NOT_PAID: Partial<Booking> = {
  voucherId: undefined,
  lateVoucherId: undefined,
  redeemId: undefined,
  wasLate: undefined,
}

/**
 * Updates the bookings of a client whose vouchers have changed from `before` to `after`. If a voucher was deleted or
 * refunded, the future sessions that it has paid have to be paid again. If a trainer has returned a used session to its
 * voucher, the place in this session becomes free of charge.
 */
function endPayments(
  clientId: string,
  before: readonly SessionVoucher[] = [],
  after: readonly SessionVoucher[] = [],
) {
  const lostVouchers = removedIds(idsOfPaid(before), idsOfPaid(after))
  const returnedUses = removedIds(usesOf(before), usesOf(after))
  if (!lostVouchers.size && !returnedUses.size) return
  for (const session of db.LiveSessions.find({ 'participantsLog.clientId': clientId })) {
    const { voucherId, lateVoucherId, redeemId = '', canceled } = bookingOf(session, clientId)!
    const payer = voucherId ?? lateVoucherId
    const isLost = !!payer && lostVouchers.has(payer)
    if (!payer || (isLost ? session.date <= now() : !returnedUses.has(redeemId))) continue
    if (isLost) removeUsedSession(clientId, payer, redeemId)
    db.LiveSessions.change(session._id, draft => {
      const awaitsVoucher = (isLost || canceled) && !!session.useVoucher
      Object.assign(bookingOf(draft, clientId)!, NOT_PAID, { awaitsVoucher })
    })
  }
}

/**
 * Pays for an unpaid place with the session that a team member has used by hand for the same day. Otherwise, the place
 * would still be shown as unpaid, and the client could be charged twice. The day is in the team member's time zone, in
 * which the agenda shows the session.
 */
onUseByHand((caller, clientId, voucher, { id: redeemId, sessionDate, categorySession: type }) => {
  const zone = zoneOf(caller.userId)
  const types = type ? [type] : voucher.categorySession
  const unpaid = sessionsAwaitingVoucher(clientId).find(
    session =>
      +new Date(dayIn(zone, session.date)) === +sessionDate && isOfType({ categorySession: types }, session),
  )
  if (!unpaid) return
  db.LiveSessions.change(unpaid._id, draft => {
    Object.assign(bookingOf(draft, clientId)!, NOT_WAITING, { voucherId: voucher.id, redeemId })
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
