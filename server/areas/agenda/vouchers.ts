import type { LiveSession } from '@/both/contract/liveSessions'
import { voucherEnds, vouchersFor } from '@/both/sessionVouchers'
import { now } from '../../clock'
import { db } from '../../store/store'

const consume = (clientId: string, voucherId: string, sessions: number) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    const voucher = subscriptionData.sessionVouchers?.find(({ id }) => id === voucherId)
    if (voucher) voucher.consumedSessions = Math.max(0, Number(voucher.consumedSessions ?? 0) + sessions)
  })

/** The client's vouchers that can pay for the session. */
export const usableVouchers = (session: LiveSession, clientId: string) =>
  vouchersFor(db.Clients.findOne(clientId)?.subscriptionData.sessionVouchers ?? [], session, now())

export const voucherThatPays = (session: LiveSession, clientId: string, chosen?: string) =>
  usableVouchers(session, clientId)
    .filter(({ id }) => !chosen || id === chosen)
    .sort((one, other) => voucherEnds(one) - voucherEnds(other))[0]

/**
 * Takes the session off the voucher that was chosen, else off the one that ends first, and gives what the booking
 * remembers of it. Who has none left can be booked all the same.
 */
export function payByVoucher(session: LiveSession, clientId: string, chosen?: string) {
  if (!session.useVoucher) return {}
  const first = voucherThatPays(session, clientId, chosen) ?? voucherThatPays(session, clientId)
  if (!first) return {}
  consume(clientId, first.id, 1)
  return { voucherId: first.id }
}

export type Booking = NonNullable<LiveSession['participantsLog']>[number]

/** The booking without its voucher, which has its session back, and is remembered. */
export function giveBack({ voucherId, ...booking }: Booking): Booking {
  if (voucherId && db.Clients.findOne(booking.clientId)) consume(booking.clientId, voucherId, -1)
  return voucherId ? { ...booking, returnedVoucherId: voucherId } : booking
}

/** A cancelled booking as it was before, paid by the same voucher. */
export function payAgain(session: LiveSession, { returnedVoucherId, ...booking }: Booking): Booking {
  const payment = returnedVoucherId && payByVoucher(session, booking.clientId, returnedVoucherId)
  return { ...booking, canceled: false, ...payment }
}
