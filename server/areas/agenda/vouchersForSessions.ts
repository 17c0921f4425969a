import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher } from '@/both/contract/vouchers'
import {
  sortForPayment,
  isOfType,
  isSameRenewal,
  isUsable,
  usedOf,
  voucherEnds,
  type Paid,
} from '@/both/sessionVouchers'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { nextVouchersOf } from '../vouchers'
import type { Booking } from './placePayments'

type SessionToPay = Paid & Pick<Partial<LiveSession>, 'participantsLog'>

/**
 * Whether a voucher may pay for a session on `date`. Vouchers pay for future sessions, from `comesAt` on. They only pay
 * for a past session if they renew a voucher that was valid then, if their payment was already due then, or if the
 * client was added to the session afterwards.
 */
const isInTimeFor = (
  { comesAt, createdAt = comesAt, renewsSince, dueAt }: SessionVoucher,
  date: Date,
  bookedAt: Date,
) =>
  date > (comesAt ?? now()) ||
  (renewsSince && renewsSince <= date) ||
  (dueAt && dueAt <= date && date <= (createdAt ?? date)) ||
  (bookedAt > date && (createdAt ?? date) <= date)

/**
 * Returns the voucher that pays for a session. A voucher that the client has chosen comes first, then the voucher that
 * is available first, then the voucher that ends first.
 */
function chooseVoucher(vouchers: readonly SessionVoucher[], session: Paid, booking?: Booking) {
  const { bookedDate = now(), nextOfVoucherId } = booking ?? {}
  const chosen = nextOfVoucherId
    ? vouchers.find(({ id, sessionVoucherId }) => [id, sessionVoucherId].includes(nextOfVoucherId))
    : undefined
  const usable = vouchers.filter(
    voucher =>
      isOfType(voucher, session) &&
      isUsable(voucher, now()) &&
      voucherEnds(voucher) > +session.date &&
      isInTimeFor(voucher, session.date, bookedDate),
  )
  const isChosen = (voucher: SessionVoucher) => Number(!!chosen && isSameRenewal(voucher, chosen))
  const comesAt = (voucher: SessionVoucher) => Number(voucher.comesAt ?? 0)
  return sortForPayment(usable, session).sort(
    (one, other) =>
      isChosen(other) - isChosen(one) ||
      comesAt(one) - comesAt(other) ||
      voucherEnds(one) - voucherEnds(other),
  )[0]
}

/**
 * Decides which voucher of a client pays for which session, beginning with the earliest session. Returns a map from the
 * sessions to their vouchers. It does not contain sessions that no voucher can pay.
 */
export function vouchersForSessions<Session extends SessionToPay>(
  clientId: string,
  sessions: readonly Session[],
) {
  const vouchers = new Map<Session, SessionVoucher>()
  const client = db.Clients.findOne(clientId)
  const sorted = sessions.toSorted((one, other) => +one.date - +other.date)
  if (!client || !sorted.length) return vouchers
  const { sessionVouchers = [] } = client.subscriptionData
  const allVouchers = [...nextVouchersOf(client, sorted.at(-1)!.date), ...sessionVouchers].map(voucher => ({
    ...voucher,
  }))
  for (const session of sorted) {
    const booking = session.participantsLog?.find(each => each.clientId === clientId && !each.canceled)
    const voucher = chooseVoucher(allVouchers, session, booking)
    if (!voucher) continue
    voucher.consumedSessions = usedOf(voucher) + 1
    vouchers.set(session, voucher)
  }
  return vouchers
}
