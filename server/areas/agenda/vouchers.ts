import type { LiveSession } from '@/both/contract/liveSessions'
import { fullName } from '@/both/people'
import { voucherEnds, vouchersFor } from '@/both/sessionVouchers'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { returnSession, takeSession, zoneOfClient } from '../vouchers'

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
  return { voucherId: first.id, redeemId: takeSession(clientId, first.id, usedSession(session, clientId)) }
}

/** What the voucher remembers of a booking. */
function usedSession({ owner, title, date, categorySession }: LiveSession, clientId: string) {
  const by = db.Professionals.findOne(owner)
  return {
    sessionDate: new Date(dayIn(zoneOfClient(db.Clients.findOne(clientId)!), date)),
    comment: title,
    professionalId: owner,
    profName: by ? fullName(by) : '',
    ...(categorySession && { categorySession }),
  }
}

export type Booking = NonNullable<LiveSession['participantsLog']>[number]

/** The booking without its voucher, which has its session back, and is remembered. */
export function giveBack({ voucherId, redeemId, ...booking }: Booking): Booking {
  if (voucherId && db.Clients.findOne(booking.clientId)) returnSession(booking.clientId, voucherId, redeemId)
  return voucherId ? { ...booking, returnedVoucherId: voucherId } : booking
}

/** A cancelled booking as it was before, paid by the same voucher. */
export function payAgain(session: LiveSession, { returnedVoucherId, ...booking }: Booking): Booking {
  const payment = returnedVoucherId && payByVoucher(session, booking.clientId, returnedVoucherId)
  return { ...booking, canceled: false, ...payment }
}
