import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { fullName } from '@/both/people'
import {
  isExpired,
  isValidOnDayOf,
  isUsedUp,
  vouchersFor,
  vouchersOf,
  type Paid,
} from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { changeVoucher, returnSession, takeSession, findUsedSession, zoneOfClient } from '../vouchers'

const allVouchersOf = (clientId: string) => {
  const client = db.Clients.findOne(clientId)
  return client ? vouchersOf(client.subscriptionData) : []
}

/** Returns the client's vouchers that can pay for the session. */
export const usableVouchers = (session: Paid, clientId: string) =>
  vouchersFor(allVouchersOf(clientId), session, now())

// The states of a client's place in a session, and the events that change them. After a cancellation, the voucher has
// got the used session back ("given back") or not ("kept"). "As new": the payment is decided as for a new place.
//
// State       Event                                                                Next state
// new         the session takes no vouchers                                        free
//             the session takes vouchers                                           waiting, or paid by the chosen one
// free        the session begins to take vouchers                                  waiting
// waiting     the session ceases to take vouchers                                  free
//             a voucher can pay (`payWithVouchers.ts`)                             paid
// paid        cancelled in time, removed by the team, or the session is cancelled  given back
//             cancelled too late                                                   kept
//             cancelled too late, added again by the team, and removed by it       kept
//             the voucher is deleted or refunded before the session                as new
//             the team gives the used session back to the voucher                  free
// given back  restored by "undo"                                                   paid by the same voucher, or waiting
//             restored by "undo", but the voucher was deleted or refunded          as new
//             booked again                                                         as new
// kept        booked again, or restored by "undo"                                  paid by the same used session
//             the session is cancelled                                             given back

/**
 * A place in a session, with its state: paid by a voucher (`voucherId`), waiting for one (`awaitsVoucher`), or free.
 * For a cancelled place, the voucher has got the session back (`returnedVoucherId`) or not (`lateVoucherId`). A paid
 * place stays paid if the voucher expires or is moved to the history.
 */
export type Booking = NonNullable<LiveSession['participantsLog']>[number]
export type Payment = Pick<Booking, 'voucherId' | 'redeemId' | 'awaitsVoucher' | 'nextOfVoucherId'>

export const payWith = (session: LiveSession, clientId: string, voucherId: string): Payment => ({
  voucherId,
  redeemId: takeSession(clientId, voucherId, usedSession(session, clientId)),
})

/**
 * Returns the payment of a place that waits for a certain voucher: for the one that renews `voucher` or, if `voucher`
 * itself only comes with the next payment of a plan (`comesAt`), for that.
 */
export const pendingPayment = ({ id, comesAt, sessionVoucherId }: SessionVoucher): Payment => ({
  awaitsVoucher: true,
  nextOfVoucherId: comesAt ? sessionVoucherId : id,
})

/** Pays for a new place with the chosen voucher. Without one, the place waits for a voucher that can pay. */
export function payNew(session: LiveSession, clientId: string, chosen?: string): Payment {
  if (!session.useVoucher) return {}
  const wanted = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (!wanted) return { awaitsVoucher: true }
  return isValidOnDayOf(wanted, session) ? payWith(session, clientId, wanted.id) : pendingPayment(wanted)
}

/** Returns the entry that a voucher stores for a session that it pays. */
const usedSession = (session: LiveSession, clientId: string) => ({
  comment: session.title,
  ...dayAndLeader(session, clientId),
  ...(session.categorySession && { categorySession: session.categorySession }),
})
const dayAndLeader = ({ owner, date }: LiveSession, clientId: string) => {
  const by = db.Professionals.findOne(owner)
  return {
    sessionDate: new Date(dayIn(zoneOfClient(db.Clients.findOne(clientId)!), date)),
    professionalId: owner,
    profName: by ? fullName(by) : '',
  }
}

/**
 * Updates the day and the leader that a voucher stores for a used session. If the session was not moved, the day stays
 * as it is, even if the client is in another time zone now.
 */
export function updateUsedSessions(session: LiveSession, before?: LiveSession) {
  const isMoved = +session.date !== (before && +before.date)
  for (const { clientId, voucherId, redeemId } of session.participantsLog ?? []) {
    const used = voucherId && findUsedSession(clientId, voucherId, redeemId)
    if (!used) continue
    const { professionalId, profName, ...day } = dayAndLeader(session, clientId)
    const { sessionDate } = isMoved ? day : used
    if (+used.sessionDate === +sessionDate && used.professionalId === professionalId) continue
    changeVoucher(clientId, voucherId!, voucher => {
      const entry = voucher.redeemDates!.find(({ id }) => id === redeemId)!
      Object.assign(entry, { sessionDate, professionalId, profName })
    })
  }
}

/** Gives the used session back to its voucher, and stores in the booking which voucher has it now. */
export function returnPayment(paid: Booking): Booking {
  const { voucherId, redeemId, ...booking } = paid
  if (!voucherId) return paid
  const hasClient = db.Clients.findOne(booking.clientId)
  const returnedVoucherId = hasClient ? returnSession(booking.clientId, voucherId, redeemId) : voucherId
  return { ...booking, returnedVoucherId }
}

/** Keeps the payment of a client who has cancelled too late. */
export const keepPayment = ({ voucherId: lateVoucherId, ...booking }: Booking): Booking =>
  lateVoucherId ? { ...booking, lateVoucherId } : booking

/**
 * Ends the payment of a client whom the team removes. The voucher gets the session back, unless the client had already
 * cancelled too late, and the team had added the client again.
 */
export const cancelPayment = (booking: Booking) =>
  booking.wasLate && booking.bookedBy === 'professional' ? keepPayment(booking) : returnPayment(booking)

/** For a session that does not take place: the voucher gets the session back, even if the client cancelled too late. */
export const returnAnyPayment = ({ lateVoucherId, ...booking }: Booking) =>
  returnPayment(lateVoucherId ? { ...booking, voucherId: lateVoucherId } : booking)

/** If a client has cancelled too late and now takes the place again, returns the payment, which is still valid. */
export function findKeptPayment(log: readonly Booking[] = [], clientId: string) {
  const late = log.find(booking => booking.clientId === clientId && booking.lateVoucherId)
  if (!late || !findUsedSession(clientId, late.lateVoucherId, late.redeemId)) return undefined
  return { voucherId: late.lateVoucherId, redeemId: late.redeemId, wasLate: true }
}

/**
 * Like `findKeptPayment`, for a client who books a single hour of an offer again. This creates a new session, so the
 * payment is removed from the former one: it must not pay for two places. `sessions`: the client's former sessions at
 * that hour.
 */
export function moveKeptPayment(sessions: readonly LiveSession[], clientId: string) {
  const former = sessions.find(({ participantsLog }) => findKeptPayment(participantsLog, clientId))
  if (!former) return undefined
  db.LiveSessions.change(former._id, ({ participantsLog = [] }) => {
    const late = participantsLog.find(booking => booking.clientId === clientId)!
    delete late.lateVoucherId
    delete late.redeemId
  })
  return findKeptPayment(former.participantsLog, clientId)
}

/**
 * Pays for a restored place with the voucher that had paid for it, even if that is in the history. If the voucher is
 * used up in the meantime, the place waits for another one, even if the session takes no vouchers any more.
 */
function payRestoredPlace(session: LiveSession, clientId: string, voucherId?: string): Payment {
  const former = allVouchersOf(clientId).find(({ id }) => id === voucherId)
  if (!former || former.isPaidBack) return { awaitsVoucher: !!session.useVoucher }
  const holds = isValidOnDayOf(former, session) || !isExpired(former, now())
  return holds && !isUsedUp(former) ? payWith(session, clientId, former.id) : { awaitsVoucher: true }
}

/** Returns a cancelled booking as it is restored: paid by the same voucher, if that is possible. */
export function restoreBooking(session: LiveSession, former: Booking): Booking {
  const { clientId, returnedVoucherId, lateVoucherId, redeemId, ...rest } = former
  const booking = { clientId, ...rest, canceled: false }
  if (findUsedSession(clientId, lateVoucherId, redeemId))
    return { ...booking, voucherId: lateVoucherId, redeemId }
  const wasPaid = returnedVoucherId ?? lateVoucherId
  return wasPaid ? { ...booking, ...payRestoredPlace(session, clientId, returnedVoucherId) } : booking
}

/**
 * Updates the bookings when a session begins or ceases to take vouchers. If it begins, present participants have to
 * pay, too. If it ceases, places that are not paid yet become free. Cancelled bookings can be restored, so they are
 * updated as well.
 */
export function updateAwaitsVoucher(session: LiveSession, before: LiveSession) {
  if (!!session.useVoucher === !!before.useVoucher) return
  const known = new Map(session.participantsLog?.map(booking => [booking.clientId, booking]))
  for (const clientId of session.participants ?? [])
    if (!known.has(clientId)) known.set(clientId, { clientId, canceled: false })
  session.participantsLog = [...known.values()]
  for (const booking of session.participantsLog) {
    const isPaid = booking.voucherId ?? booking.lateVoucherId ?? booking.returnedVoucherId
    if (!session.useVoucher) delete booking.awaitsVoucher
    else if (!isPaid) booking.awaitsVoucher = true
  }
}
