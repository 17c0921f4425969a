import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher } from '@/both/contract/vouchers'
import {
  inTurnFor,
  isOfType,
  isOneOf,
  isWorthSomething,
  usedOf,
  voucherEnds,
  type Paid,
} from '@/both/sessionVouchers'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { nextPacksOf } from '../vouchers'
import type { Booking } from './placePayments'

type Place = Paid & Pick<Partial<LiveSession>, 'participantsLog'>

/** What is over by then is paid by a pack that renews another, or that was there when somebody is entered afterwards. */
const isMeantFor = (
  { comesAt = now(), renewsSince, createdAt }: SessionVoucher,
  date: Date,
  bookedAt: Date,
) =>
  date > comesAt || (renewsSince && renewsSince <= date) || (bookedAt > date && (createdAt ?? date) <= date)

/** Of the packs that can pay for a place those of the chosen one go first, and then the first to be there, or to end. */
function payerOf(packs: readonly SessionVoucher[], session: Paid, booking?: Booking) {
  const { bookedDate = now(), nextOfVoucherId } = booking ?? {}
  const chosen = nextOfVoucherId
    ? packs.find(({ id, sessionVoucherId }) => [id, sessionVoucherId].includes(nextOfVoucherId))
    : undefined
  const good = packs.filter(
    pack =>
      isOfType(pack, session) &&
      isWorthSomething(pack, now()) &&
      voucherEnds(pack) > +session.date &&
      isMeantFor(pack, session.date, bookedDate),
  )
  const isChosen = (pack: SessionVoucher) => Number(!!chosen && isOneOf(pack, chosen))
  const comesAt = (pack: SessionVoucher) => Number(pack.comesAt ?? 0)
  return inTurnFor(good, session).sort(
    (one, other) =>
      isChosen(other) - isChosen(one) ||
      comesAt(one) - comesAt(other) ||
      voucherEnds(one) - voucherEnds(other),
  )[0]
}

/**
 * Here alone the client's packs are shared out among dates, the earliest first: what is asked, booked, charged and shown
 * as unpaid goes by it. Those that no pack pays, neither one that is there nor one that is to come, are left out.
 */
export function payersOf<Date extends Place>(clientId: string, dates: readonly Date[]) {
  const payers = new Map<Date, SessionVoucher>()
  const client = db.Clients.findOne(clientId)
  const inTurn = dates.toSorted((one, other) => +one.date - +other.date)
  if (!client || !inTurn.length) return payers
  const { sessionVouchers = [] } = client.subscriptionData
  const packs = [...nextPacksOf(client, inTurn.at(-1)!.date), ...sessionVouchers].map(pack => ({ ...pack }))
  for (const date of inTurn) {
    const booking = date.participantsLog?.find(each => each.clientId === clientId && !each.canceled)
    const payer = payerOf(packs, date, booking)
    if (!payer) continue
    payer.consumedSessions = usedOf(payer) + 1
    payers.set(date, payer)
  }
  return payers
}
