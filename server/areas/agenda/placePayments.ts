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

// How a client's place in a session is paid, and the events that change this. A voucher contains several sessions, and
// each paid place uses one of them. For canceled places, "given back" means that the voucher has got this used session
// back, and "kept" that it has not. "As new": the same as for a new place.
//
// State       Event                                                                Next state
// new         the session takes no vouchers                                        free
//             the session takes vouchers                                           waiting, or paid by a chosen voucher
// free        the session begins to take vouchers                                  waiting
// waiting     the session ceases to take vouchers                                  free
//             a voucher can pay (`payWithVouchers.ts`)                             paid
//             the team uses a session of a voucher by hand for the same day        paid
// paid        canceled in time, removed by the team, or the session is canceled    given back
//             canceled too late                                                    kept
//             canceled too late, then added again and removed by the team          kept
//             the voucher is deleted or refunded before the session                as new
//             the team gives the used session back to the voucher                  free
//             the same, but the team had used the session by hand                  as new
// given back  restored by "undo"                                                   paid by the same voucher, or waiting
//             restored by "undo", but the voucher was deleted or refunded          as new
//             booked again                                                         as new
// kept        booked again, or restored by "undo"                                  paid, uses no further session
//             the session is canceled                                              given back

/**
 * A client's place in a session. The place is paid by a voucher (`voucherId`), waits for a voucher (`awaitsVoucher`),
 * or is free of charge. If the place was canceled, `returnedVoucherId` is the voucher that has got the used session
 * back. `lateVoucherId` is a voucher that has not got it back. A paid place stays paid if the voucher expires.
 */
export type Booking = NonNullable<LiveSession['participantsLog']>[number]
export type Payment = Pick<Booking, 'voucherId' | 'redeemId' | 'awaitsVoucher' | 'nextOfVoucherId'>

export const payWith = (session: LiveSession, clientId: string, voucherId: string): Payment => ({
  voucherId,
  redeemId: takeSession(clientId, voucherId, usedSession(session, clientId)),
})

/**
 * Returns the payment for a place in a session that a future voucher will pay: a voucher that comes with the next
 * payment for a plan (`comesAt`), or the next renewal of an existing voucher.
 */
export const pendingPayment = ({ id, comesAt, sessionVoucherId }: SessionVoucher): Payment => ({
  awaitsVoucher: true,
  nextOfVoucherId: comesAt ? sessionVoucherId : id,
})

/** Pays for a new place with the chosen voucher. Without a chosen voucher, the place waits until a voucher can pay. */
export function payNew(session: LiveSession, clientId: string, chosen?: string): Payment {
  if (!session.useVoucher) return {}
  const wanted = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (!wanted) return { awaitsVoucher: true }
  return isValidOnDayOf(wanted, session) ? payWith(session, clientId, wanted.id) : pendingPayment(wanted)
}

/** Returns the entry that a voucher stores for each session that it pays. */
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
 * Updates the day and the leader (`owner`) of a session in the vouchers that have paid for it. The day only changes if
 * the session was moved, not if only the client's time zone has changed.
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

/** Gives the used session back to its voucher, and stores in `returnedVoucherId` which voucher has got the session. */
export function returnPayment(paid: Booking): Booking {
  const { voucherId, redeemId, ...booking } = paid
  if (!voucherId) return paid
  const hasClient = db.Clients.findOne(booking.clientId)
  const returnedVoucherId = hasClient ? returnSession(booking.clientId, voucherId, redeemId) : voucherId
  return { ...booking, returnedVoucherId }
}

/** Keeps the payment of a client who has canceled too late. */
export const keepPayment = ({ voucherId: lateVoucherId, ...booking }: Booking): Booking =>
  lateVoucherId ? { ...booking, lateVoucherId } : booking

/**
 * Ends the payment of a client whom the team removes from a session. The voucher gets the used session back, unless the
 * client had canceled too late before the team added the client again.
 */
export const cancelPayment = (booking: Booking) =>
  booking.wasLate && booking.bookedBy === 'professional' ? keepPayment(booking) : returnPayment(booking)

/**
 * Ends the payment for a session that does not take place. The voucher gets the used session back, even if the client
 * has canceled too late.
 */
export const returnAnyPayment = ({ lateVoucherId, ...booking }: Booking) =>
  returnPayment(lateVoucherId ? { ...booking, voucherId: lateVoucherId } : booking)

/**
 * Returns the payment of a client who has canceled too late. The payment is still valid if the client books the place
 * again.
 */
export function findKeptPayment(log: readonly Booking[] = [], clientId: string) {
  const late = log.find(booking => booking.clientId === clientId && booking.lateVoucherId)
  if (!late || !findUsedSession(clientId, late.lateVoucherId, late.redeemId)) return undefined
  return { voucherId: late.lateVoucherId, redeemId: late.redeemId, wasLate: true }
}

/**
 * If a client has canceled a booked hour too late, the payment is still valid when the client books the same hour
 * again. Removes this payment from the canceled session, and returns it for the new session. `sessions`: the client's
 * former sessions at that hour.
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
 * Pays for a restored place with the same voucher as before, even if the voucher was moved to the history. If this
 * voucher can't pay any more, the place waits for another voucher.
 */
function payRestoredPlace(session: LiveSession, clientId: string, voucherId?: string): Payment {
  const former = allVouchersOf(clientId).find(({ id }) => id === voucherId)
  if (!former || former.isPaidBack) return { awaitsVoucher: !!session.useVoucher }
  const holds = isValidOnDayOf(former, session) || !isExpired(former, now())
  return holds && !isUsedUp(former) ? payWith(session, clientId, former.id) : { awaitsVoucher: true }
}

/** Returns the booking of a canceled place that is restored. The same voucher pays as before, if that is possible. */
export function restoreBooking(session: LiveSession, former: Booking): Booking {
  const { clientId, returnedVoucherId, lateVoucherId, redeemId, ...rest } = former
  const booking = { clientId, ...rest, canceled: false }
  if (findUsedSession(clientId, lateVoucherId, redeemId))
    return { ...booking, voucherId: lateVoucherId, redeemId }
  const wasPaid = returnedVoucherId ?? lateVoucherId
  return wasPaid ? { ...booking, ...payRestoredPlace(session, clientId, returnedVoucherId) } : booking
}

/**
 * Updates the bookings after `useVoucher` of a session has changed. If the session now takes vouchers, the present
 * participants have to pay. If it no longer takes vouchers, unpaid places become free of charge. Canceled bookings are
 * updated as well, because they can be restored.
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
