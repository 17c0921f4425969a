import type { LiveSession } from '@/both/contract/agenda'
import type { SessionVoucher } from '@/both/contract/clients'
import { now } from '../../clock'
import { db } from '../../store/store'

const DAY = 24 * 3_600_000

/** From when on it is worth nothing. */
const endOf = ({ expirationDate, expirationDays, createdAt }: SessionVoucher) => {
  if (expirationDate) return new Date(expirationDate).getTime()
  return expirationDays && createdAt ? createdAt.getTime() + Number(expirationDays) * DAY : Infinity
}

const isGoodFor = (voucher: SessionVoucher, { categorySession }: LiveSession) => {
  const { sessions, consumedSessions = 0, goToHistory, categorySession: covered } = voucher
  if (goToHistory || Number(consumedSessions) >= Number(sessions) || endOf(voucher) <= now().getTime())
    return false
  return !covered?.length || covered.some(({ _id }) => _id === categorySession?._id)
}

const consume = (clientId: string, voucherId: string, sessions: number) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    const voucher = subscriptionData.sessionVouchers?.find(({ id }) => id === voucherId)
    if (voucher) voucher.consumedSessions = Math.max(0, Number(voucher.consumedSessions ?? 0) + sessions)
  })

/**
 * Takes the session off the voucher that ends first, and gives what the booking remembers of it. Who has none left
 * can be booked all the same.
 */
export function payByVoucher(session: LiveSession, clientId: string) {
  if (!session.useVoucher) return {}
  const vouchers = db.Clients.findOne(clientId)?.subscriptionData.sessionVouchers ?? []
  const [first] = vouchers
    .filter(voucher => isGoodFor(voucher, session))
    .sort((one, other) => endOf(one) - endOf(other))
  if (!first) return {}
  consume(clientId, first.id, 1)
  return { voucherId: first.id }
}

type Booking = NonNullable<LiveSession['participantsLog']>[number]

/** The booking without its voucher, which has its session back. */
export function giveBack({ voucherId, ...booking }: Booking): Booking {
  if (voucherId && db.Clients.findOne(booking.clientId)) consume(booking.clientId, voucherId, -1)
  return booking
}
