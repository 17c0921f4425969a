import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { fullName } from '@/both/people'
import {
  isExpired,
  isPaidOnItsDay,
  isUsedUp,
  vouchersFor,
  vouchersOf,
  type Paid,
} from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { changeVoucher, returnSession, takeSession, usedWith, zoneOfClient } from '../vouchers'

const vouchersWithNext = (clientId: string) => {
  const client = db.Clients.findOne(clientId)
  return client ? vouchersOf(client.subscriptionData) : []
}

/** Returns the client's vouchers that can pay for the session. */
export const usableVouchers = (session: Paid, clientId: string) =>
  vouchersFor(vouchersWithNext(clientId), session, now())

// How a place is paid, what can happen, and how it is paid then:
//
// Place       Event                                                                Then
// new         the session takes no vouchers                                        free
//             the session takes vouchers                                           waiting, or paid by the chosen one
// free        the session begins to take vouchers                                  waiting
// waiting     the session ceases to take vouchers                                  free
//             a voucher can pay (see `paying.ts`)                                  paid
// paid        cancelled in time, removed by the team, or the session is cancelled  given back
//             cancelled too late                                                   kept
//             removed by the team, which had undone a late cancellation            kept
//             the voucher is deleted or refunded before the session                new
//             the team gives the used session back to the voucher                  free
// given back  restored by "undo"                                                   paid by the same voucher, or waiting
//             restored by "undo", but the voucher was deleted or refunded          new
//             booked again                                                         new
// kept        booked again, or restored by "undo"                                  paid by the same used session
//             the session is cancelled                                             given back

/**
 * A place is paid by a voucher (`voucherId`), waits for one (`awaitsVoucher`), or is free. After a cancellation, the
 * payment was given back (`returnedVoucherId`) or kept (`lateVoucherId`). Only the functions in this file end a
 * payment. It stays valid if the voucher is used up, expired or in the history.
 */
export type Booking = NonNullable<LiveSession['participantsLog']>[number]
export type Payment = Pick<Booking, 'voucherId' | 'redeemId' | 'awaitsVoucher' | 'nextOfVoucherId'>

export const payWith = (session: LiveSession, clientId: string, voucherId: string): Payment => ({
  voucherId,
  redeemId: takeSession(clientId, voucherId, usedSession(session, clientId)),
})

/** Stores in a booking which voucher will pay, once that voucher has been renewed or comes with a plan. */
export const pendingPayment = ({ id, comesAt, sessionVoucherId }: SessionVoucher): Payment => ({
  awaitsVoucher: true,
  nextOfVoucherId: comesAt ? sessionVoucherId : id,
})

/** Pays for a new place with the chosen voucher. Without one, the place waits for a voucher that can pay. */
export function payNew(session: LiveSession, clientId: string, chosen?: string): Payment {
  if (!session.useVoucher) return {}
  const wanted = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (!wanted) return { awaitsVoucher: true }
  return isPaidOnItsDay(wanted, session) ? payWith(session, clientId, wanted.id) : pendingPayment(wanted)
}

/** Returns the data that a voucher stores about a session. */
const usedSession = (session: LiveSession, clientId: string) => ({
  comment: session.title,
  ...whenAndWho(session, clientId),
  ...(session.categorySession && { categorySession: session.categorySession }),
})
const whenAndWho = ({ owner, date }: LiveSession, clientId: string) => {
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
export function updateUsed(session: LiveSession, before?: LiveSession) {
  const isMoved = +session.date !== (before && +before.date)
  for (const { clientId, voucherId, redeemId } of session.participantsLog ?? []) {
    const used = voucherId && usedWith(clientId, voucherId, redeemId)
    if (!used) continue
    const { professionalId, profName, ...day } = whenAndWho(session, clientId)
    const { sessionDate } = isMoved ? day : used
    if (+used.sessionDate === +sessionDate && used.professionalId === professionalId) continue
    changeVoucher(clientId, voucherId!, voucher => {
      const entry = voucher.redeemDates!.find(({ id }) => id === redeemId)!
      Object.assign(entry, { sessionDate, professionalId, profName })
    })
  }
}

/** Gives the used session back to its voucher. The booking remembers the voucher. */
export function giveBack(paid: Booking): Booking {
  const { voucherId, redeemId, ...booking } = paid
  if (!voucherId) return paid
  const isThere = db.Clients.findOne(booking.clientId)
  const returnedVoucherId = isThere ? returnSession(booking.clientId, voucherId, redeemId) : voucherId
  return { ...booking, returnedVoucherId }
}

/** Keeps the payment of a client who has cancelled too late. */
export const keepPayment = ({ voucherId: lateVoucherId, ...booking }: Booking): Booking =>
  lateVoucherId ? { ...booking, lateVoucherId } : booking

/**
 * Ends the booking of a client whom the team removes. The payment is given back, unless the client had cancelled too
 * late before, and the team had added them again: then it is kept.
 */
export const takeAway = (booking: Booking) =>
  booking.wasLate && booking.bookedBy === 'professional' ? keepPayment(booking) : giveBack(booking)

/** Gives back the payment for a session that does not take place, even if the client had cancelled too late. */
export const giveAllBack = ({ lateVoucherId, ...booking }: Booking) =>
  giveBack(lateVoucherId ? { ...booking, voucherId: lateVoucherId } : booking)

/** Returns the kept payment of a client who has cancelled too late, and now takes the place again. */
export function paidBefore(log: readonly Booking[] = [], clientId: string) {
  const late = log.find(booking => booking.clientId === clientId && booking.lateVoucherId)
  if (!late || !usedWith(clientId, late.lateVoucherId, late.redeemId)) return undefined
  return { voucherId: late.lateVoucherId, redeemId: late.redeemId, wasLate: true }
}

/** Returns such a payment if the hour has become another session since. It moves there, to pay for one place only. */
export function takePaymentOf(sessions: readonly LiveSession[], clientId: string) {
  const former = sessions.find(({ participantsLog }) => paidBefore(participantsLog, clientId))
  if (!former) return undefined
  db.LiveSessions.change(former._id, ({ participantsLog = [] }) => {
    const late = participantsLog.find(booking => booking.clientId === clientId)!
    delete late.lateVoucherId
    delete late.redeemId
  })
  return paidBefore(former.participantsLog, clientId)
}

/**
 * Pays for a restored place with the same voucher, even if that is in the history. If the voucher has been used for
 * something else, the place is unpaid, even if the session takes no vouchers any more.
 */
function payBackWith(session: LiveSession, clientId: string, voucherId?: string): Payment {
  const former = vouchersWithNext(clientId).find(({ id }) => id === voucherId)
  if (!former || former.isPaidBack) return { awaitsVoucher: !!session.useVoucher }
  const holds = isPaidOnItsDay(former, session) || !isExpired(former, now())
  return holds && !isUsedUp(former) ? payWith(session, clientId, former.id) : { awaitsVoucher: true }
}

/** Restores a cancelled booking, paid by the same voucher. */
export function payAgain(session: LiveSession, former: Booking): Booking {
  const { clientId, returnedVoucherId, lateVoucherId, redeemId, ...rest } = former
  const booking = { clientId, ...rest, canceled: false }
  if (usedWith(clientId, lateVoucherId, redeemId)) return { ...booking, voucherId: lateVoucherId, redeemId }
  const wasPaid = returnedVoucherId ?? lateVoucherId
  return wasPaid ? { ...booking, ...payBackWith(session, clientId, returnedVoucherId) } : booking
}

/**
 * Updates the bookings when a session begins or ceases to take vouchers. If it begins, those who take part already have
 * to pay, too. If it ceases, nobody has to pay later. Cancelled bookings can be restored, so they are updated as well.
 */
export function followTerms(session: LiveSession, before: LiveSession) {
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
