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

const packsWithNext = (clientId: string) => {
  const client = db.Clients.findOne(clientId)
  return client ? vouchersOf(client.subscriptionData) : []
}

/** The client's vouchers that can pay for the session. */
export const usableVouchers = (session: Paid, clientId: string) =>
  vouchersFor(packsWithNext(clientId), session, now())

// Place       what happens                                                    then
// new         the session takes no packs                                      free
//             it takes packs                                                  waiting, or paid by the chosen one
// free        the session takes packs from now on                             waiting
// waiting     it takes none any more                                          free
//             a pack can pay: see `paying.ts`                                 paid
// paid        given up in time, taken away, or called off                     given back
//             given up too late                                               kept
//             taken away again from somebody late whom the team had put back  kept
//             its pack is deleted or paid back, before the session            new
//             the team returns the used session to its pack                   free
// given back  taken back by "undo"                                            paid by the same pack, or waiting
//             its pack is gone or paid back by then                           new
//             booked again                                                    new
// kept        booked again, or taken back                                     paid by the same used session
//             called off                                                      given back

/**
 * A place is paid by a voucher (`voucherId`), waits for one (`awaitsVoucher`), or is free. Once it is given up, the
 * payment was given back (`returnedVoucherId`) or kept (`lateVoucherId`). Only what is done here ends a payment, never
 * that the voucher is used up, over or in the history.
 */
export type Booking = NonNullable<LiveSession['participantsLog']>[number]
export type Payment = Pick<Booking, 'voucherId' | 'redeemId' | 'awaitsVoucher' | 'nextOfVoucherId'>

export const payWith = (session: LiveSession, clientId: string, voucherId: string): Payment => ({
  voucherId,
  redeemId: takeSession(clientId, voucherId, usedSession(session, clientId)),
})

/** How a place remembers which pack is to pay once it has been renewed, or comes with a plan. */
export const promiseOf = ({ id, comesAt, sessionVoucherId }: SessionVoucher): Payment => ({
  awaitsVoucher: true,
  nextOfVoucherId: comesAt ? sessionVoucherId : id,
})

/** A new place is paid by the voucher that was chosen, or waits for one that can pay. */
export function payNew(session: LiveSession, clientId: string, chosen?: string): Payment {
  if (!session.useVoucher) return {}
  const wanted = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (!wanted) return { awaitsVoucher: true }
  return isPaidOnItsDay(wanted, session) ? payWith(session, clientId, wanted.id) : promiseOf(wanted)
}

/** What the voucher remembers of a booking. */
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
 * Among the used sessions, one that was moved or handed over shows its new day and leader. One that was not moved keeps
 * its day, wherever the client is by now.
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

/** The booking without its voucher, which has its session back, and is remembered. */
export function giveBack(paid: Booking): Booking {
  const { voucherId, redeemId, ...booking } = paid
  if (!voucherId) return paid
  const isThere = db.Clients.findOne(booking.clientId)
  const returnedVoucherId = isThere ? returnSession(booking.clientId, voucherId, redeemId) : voucherId
  return { ...booking, returnedVoucherId }
}

/** Whoever gave the place up too late has paid for it. */
export const keepPayment = ({ voucherId: lateVoucherId, ...booking }: Booking): Booking =>
  lateVoucherId ? { ...booking, lateVoucherId } : booking

/** The team takes somebody out: a place that it had given once more to who gave it up too late is as it was before. */
export const takeAway = (booking: Booking) =>
  booking.wasLate && booking.bookedBy === 'professional' ? keepPayment(booking) : giveBack(booking)

/** The session does not take place: nobody pays, neither who has a place nor who gave it up too late. */
export const giveAllBack = ({ lateVoucherId, ...booking }: Booking) =>
  giveBack(lateVoucherId ? { ...booking, voucherId: lateVoucherId } : booking)

/** What has paid for the place already, when somebody who gave it up too late takes it again. */
export function paidBefore(log: readonly Booking[] = [], clientId: string) {
  const late = log.find(booking => booking.clientId === clientId && booking.lateVoucherId)
  if (!late || !usedWith(clientId, late.lateVoucherId, late.redeemId)) return undefined
  return { voucherId: late.lateVoucherId, redeemId: late.redeemId, wasLate: true }
}

/** The same for an hour that has become another session since: one used session pays for one place. */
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
 * What has its session back pays for the same place again, also from the history. When something else has taken that
 * session meanwhile, the place is still to be paid, also where no packs are taken any more.
 */
function payBackWith(session: LiveSession, clientId: string, voucherId?: string): Payment {
  const former = packsWithNext(clientId).find(({ id }) => id === voucherId)
  if (!former || former.isPaidBack) return { awaitsVoucher: !!session.useVoucher }
  const holds = isPaidOnItsDay(former, session) || !isExpired(former, now())
  return holds && !isUsedUp(former) ? payWith(session, clientId, former.id) : { awaitsVoucher: true }
}

/** A cancelled booking as it was before, paid by the same voucher. */
export function payAgain(session: LiveSession, former: Booking): Booking {
  const { clientId, returnedVoucherId, lateVoucherId, redeemId, ...rest } = former
  const booking = { clientId, ...rest, canceled: false }
  if (usedWith(clientId, lateVoucherId, redeemId)) return { ...booking, voucherId: lateVoucherId, redeemId }
  const wasPaid = returnedVoucherId ?? lateVoucherId
  return wasPaid ? { ...booking, ...payBackWith(session, clientId, returnedVoucherId) } : booking
}

/**
 * Whoever is in when a session begins to take vouchers pays as well. When it takes none any more, nobody pays later. A
 * cancelled booking follows, too: it may be taken back.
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
