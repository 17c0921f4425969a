import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { promisedTo, usedOf, type Paid } from '@/both/sessionVouchers'
import { nextPacksOf, type NextPack } from '../vouchers'
import { packsWithNext, voucherThatPays } from './placePayments'

/** A pack that the client has, or one that is still to come. */
interface Payer {
  voucher?: SessionVoucher
  next?: NextPack
}
type Place = Paid & Pick<Partial<LiveSession>, 'participantsLog'>

/**
 * Here alone the client's packs are shared out among dates, the earliest first: what is asked, booked, charged and shown
 * as unpaid goes by it. Each takes the pack that is there first. Those that no pack will pay are left out.
 */
export function payersOf<Date extends Place>(clientId: string, dates: readonly Date[]) {
  const packs = packsWithNext(clientId).map(pack => ({ ...pack }))
  const taken = new Map<string, number>()
  const payers = new Map<Date, Payer>()
  for (const date of dates.toSorted((one, other) => +one.date - +other.date)) {
    const booking = date.participantsLog?.find(each => each.clientId === clientId && !each.canceled)
    const voucher = voucherThatPays(packs, date, booking)
    if (voucher) {
      voucher.consumedSessions = usedOf(voucher) + 1
      payers.set(date, { voucher })
      continue
    }
    const promised = promisedTo(packs, booking?.nextOfVoucherId)
    const isLeft = ({ key, sessions }: NextPack) => (taken.get(key) ?? 0) < sessions
    const next = nextPacksOf(clientId, promised, date).find(isLeft)
    if (!next) continue
    taken.set(next.key, (taken.get(next.key) ?? 0) + 1)
    payers.set(date, { next })
  }
  return payers
}
