import type { LiveSession } from '@/both/contract/liveSessions'
import { fullName } from '@/both/people'
import {
  hasPackFor,
  isPaidOnItsDay,
  voucherEnds,
  vouchersFor,
  vouchersOf,
  type Paid,
} from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { changeVoucher, onNewPack, returnSession, takeSession, usedWith, zoneOfClient } from '../vouchers'

const packsOf = (clientId: string) => {
  const client = db.Clients.findOne(clientId)
  return client ? vouchersOf(client.subscriptionData) : []
}

/** The client's vouchers that can pay for the session. */
export const usableVouchers = (session: Paid, clientId: string) =>
  vouchersFor(packsOf(clientId), session, now())

const voucherThatPays = (session: Paid, clientId: string) =>
  usableVouchers(session, clientId)
    .filter(voucher => isPaidOnItsDay(voucher, session))
    .sort((one, other) => voucherEnds(one) - voucherEnds(other))[0]

/** What a place would cost somebody: a session of a voucher, one of the next pack, or nothing. */
export function priceOf(session: Paid, clientId: string) {
  const voucher = voucherThatPays(session, clientId)
  return {
    voucher: voucher && (voucher.name ?? ''),
    isOfNext: !voucher && hasPackFor(packsOf(clientId), session, now()),
  }
}

/** Whether a voucher pays for the session that the client has already, or that comes by itself. */
export const isProvidedFor = (session: Paid, clientId: string) =>
  !!voucherThatPays(session, clientId) ||
  hasPackFor(
    packsOf(clientId).filter(({ renew }) => renew),
    session,
    now(),
  )

export type Booking = NonNullable<LiveSession['participantsLog']>[number]

/**
 * Takes the session off the voucher that was chosen, else off the one that ends first, and gives what the booking
 * remembers of it. Who has none for that day can be booked all the same: the next pack pays, if there is one now.
 */
export function payByVoucher(session: LiveSession, clientId: string, chosen?: string): Partial<Booking> {
  if (!session.useVoucher) return {}
  const wanted = usableVouchers(session, clientId).find(({ id }) => id === chosen)
  if (wanted && !isPaidOnItsDay(wanted, session)) return { awaitsVoucher: true }
  const first = wanted ?? voucherThatPays(session, clientId)
  if (!first) return hasPackFor(packsOf(clientId), session, now()) ? { awaitsVoucher: true } : {}
  return { voucherId: first.id, redeemId: takeSession(clientId, first.id, usedSession(session, clientId)) }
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

/** Among the used sessions, one that was moved or handed over shows its new day and leader. */
export function updateUsed(session: LiveSession) {
  for (const { clientId, voucherId, redeemId } of session.participantsLog ?? []) {
    const used = voucherId && usedWith(clientId, voucherId, redeemId)
    if (!used) continue
    const { sessionDate, professionalId, profName } = whenAndWho(session, clientId)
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

/** A cancelled booking as it was before, paid by the same voucher. */
export function payAgain(session: LiveSession, { returnedVoucherId, ...booking }: Booking): Booking {
  const payment = returnedVoucherId && payByVoucher(session, booking.clientId, returnedVoucherId)
  return { ...booking, canceled: false, ...payment }
}

/** Whoever gave the place up too late has paid for it. */
export const keepPayment = ({ voucherId: lateVoucherId, ...booking }: Booking): Booking =>
  lateVoucherId ? { ...booking, lateVoucherId } : booking

/** What has paid for the place already, when somebody who gave it up too late takes it again. */
export function paidBefore(log: readonly Booking[] = [], clientId: string): Partial<Booking> | undefined {
  const late = log.find(booking => booking.clientId === clientId && booking.lateVoucherId)
  if (!late || !usedWith(clientId, late.lateVoucherId, late.redeemId)) return undefined
  return { voucherId: late.lateVoucherId, redeemId: late.redeemId }
}

const isWaiting = (clientId: string) => (booking: Booking) =>
  booking.clientId === clientId && !!booking.awaitsVoucher
/** The dates for which the client's next pack pays, the oldest first: a few may be over when it comes. */
export const waitingDates = (clientId: string) =>
  db.LiveSessions.find(
    { participants: clientId, useVoucher: true, removed: { $ne: true } },
    { sort: { date: 1 } },
  ).filter(({ participantsLog }) => participantsLog?.some(isWaiting(clientId)))

function payWaiting(clientId: string) {
  for (const session of waitingDates(clientId)) {
    const payment = payByVoucher(session, clientId)
    if (!payment.voucherId) continue
    db.LiveSessions.change(session._id, draft => {
      Object.assign(draft.participantsLog!.find(isWaiting(clientId))!, { awaitsVoucher: undefined }, payment)
    })
  }
}
onNewPack(payWaiting)

/** What waited for the next pack may have been moved into the time of the present one. */
export function payMoved(sessions: readonly LiveSession[]) {
  const waiting = sessions.flatMap(({ participantsLog = [] }) =>
    participantsLog.filter(({ awaitsVoucher }) => awaitsVoucher),
  )
  new Set(waiting.map(({ clientId }) => clientId)).forEach(payWaiting)
}
