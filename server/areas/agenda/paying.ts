import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { isSame } from '@/both/edits'
import { isUsedUp, usedOf, voucherEnds } from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { beforeCommit, db } from '../../store/store'
import { forgetUse } from '../vouchers'
import { payWith, takesVouchers, voucherThatPays, type Booking, type Payment } from './placePayments'

const bookingOf = ({ participantsLog = [] }: LiveSession, clientId: string) =>
  participantsLog.find(booking => booking.clientId === clientId)
const placesOf = (clientId: string) =>
  db.LiveSessions.find({ participants: clientId, removed: { $ne: true } }, { sort: { date: 1 } })

const isWaiting = ({ awaitsVoucher, canceled }: Booking) => !!awaitsVoucher && !canceled
/** Whose places no voucher has paid yet. */
export const waitingIn = (session: LiveSession) =>
  takesVouchers(session)
    ? (session.participantsLog ?? []).filter(isWaiting).map(({ clientId }) => clientId)
    : []

/** The dates for which no voucher of the client's has paid yet, the earliest first. */
export const waitingDates = (clientId: string) =>
  placesOf(clientId).filter(session => {
    const booking = takesVouchers(session) && bookingOf(session, clientId)
    return booking && isWaiting(booking)
  })

const NOT_WAITING: Payment = { awaitsVoucher: undefined, nextOfVoucherId: undefined }

/** Gives the vouchers of these clients to what waits for them. */
function payWaiting(clientIds: Iterable<string>) {
  const payments = new Map<string, Map<string, Payment>>()
  for (const clientId of clientIds) {
    for (const session of waitingDates(clientId)) {
      const voucher = voucherThatPays(session, clientId, bookingOf(session, clientId))
      if (!voucher) continue
      const paid = payments.get(session._id) ?? new Map()
      payments.set(session._id, paid.set(clientId, payWith(session, clientId, voucher.id)))
    }
  }
  for (const [sessionId, paid] of payments) {
    db.LiveSessions.change(sessionId, ({ participantsLog = [] }) => {
      for (const booking of participantsLog)
        if (paid.has(booking.clientId)) Object.assign(booking, NOT_WAITING, paid.get(booking.clientId))
    })
  }
}

/** What is still to come waits again, where it takes vouchers, when its voucher was deleted, or its money went back. */
function endPayments(clientId: string, lost: ReadonlySet<string>) {
  if (!lost.size) return
  for (const session of placesOf(clientId)) {
    const { voucherId = '', redeemId } = bookingOf(session, clientId) ?? {}
    if (session.date <= now() || !lost.has(voucherId)) continue
    forgetUse(clientId, voucherId, redeemId)
    db.LiveSessions.change(session._id, draft => {
      const booking = bookingOf(draft, clientId)!
      Object.assign(booking, {
        voucherId: undefined,
        redeemId: undefined,
        awaitsVoucher: takesVouchers(draft),
      })
    })
  }
}

const heldBy = (client?: Client) => client?.subscriptionData.sessionVouchers ?? []
const idsOfPaid = (vouchers: readonly SessionVoucher[]) =>
  vouchers.flatMap(({ id, isPaidBack }) => (isPaidBack ? [] : id))

const leftOf = (voucher: SessionVoucher) => Number(voucher.sessions) - usedOf(voucher)
const termsOf = (voucher: SessionVoucher) => [
  voucher.goToHistory,
  voucher.categorySession,
  voucherEnds(voucher),
]
/** Whether one of the vouchers can pay for more than before. */
const paysMore = (before: readonly SessionVoucher[], after: readonly SessionVoucher[]) =>
  after.some(voucher => {
    const former = before.find(({ id }) => id === voucher.id)
    const isMore = !former || leftOf(voucher) > leftOf(former) || !isSame(termsOf(voucher), termsOf(former))
    return isMore && !isUsedUp(voucher) && !voucher.goToHistory
  })

/** Who waits for a voucher since this change, or on another day, or for another type. */
function waitingSince(before: LiveSession | undefined, after: LiveSession) {
  const waiting = waitingIn(after)
  const isSameSession =
    !!before && +before.date === +after.date && before.categorySession?._id === after.categorySession?._id
  if (!isSameSession || !waiting.length) return waiting
  const known = new Set(waitingIn(before))
  return waiting.filter(clientId => !known.has(clientId))
}

/** Whatever has changed sessions or vouchers: here alone it is settled who pays for which place. */
beforeCommit(changes => {
  const concerned = new Set<string>()
  for (const { collection, before, after } of changes) {
    if (!after) continue
    if (collection === 'LiveSessions')
      waitingSince(before as LiveSession, after as LiveSession).forEach(id => concerned.add(id))
    if (collection !== 'Clients' || !before) continue
    const [held, holds] = [heldBy(before as Client), heldBy(after as Client)]
    const left = new Set(idsOfPaid(holds))
    endPayments(after._id, new Set(idsOfPaid(held).filter(id => !left.has(id))))
    if (paysMore(held, holds)) concerned.add(after._id)
  }
  payWaiting(concerned)
})
