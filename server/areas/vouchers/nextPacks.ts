import type { RenewalRule, SessionVoucher } from '@/both/contract/vouchers'
import { daysAfter } from '@/both/days'
import { endDayOf, inTurnFor, isOfType, isRenewed, voucherEnds, type Paid } from '@/both/sessionVouchers'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { db } from '../../store/store'
import type { VoucherRenewal } from '../../store/serverTables'
import { dayIn } from '../../time/timeZones'
import { plannedFor } from '../../work/dueWork'
import { zoneOfClient } from './ending'
import { KIND } from './renewing'

/** A pack that is not there yet. */
export interface NextPack {
  /** The same for all that it will pay for. */
  key: string
  /** The key of the one that comes first for the same moment: the same for all that is booked in its time. */
  first: string
  sessions: number
  /** Sorted by it, what pays first stands first. */
  turn: string
}

const FOR_GOOD = '9999-12-31'
const waitsForPayment = ({ renewalId = '' }: SessionVoucher) => !plannedFor(KIND, renewalId)
/** On the same day, what comes with a payment comes last. Of what comes together, the first to end pays first. */
const turnOf = (voucher: SessionVoucher, from: string, end = FOR_GOOD) =>
  [from, Number(waitsForPayment(voucher)), end].join(' ')

/** On which days packs come, from the first to the last, that can pay for a day: the one of its time, and the next one. */
function daysFor(renew: RenewalRule, first: string, last: string, day: string) {
  const nextAfter = (from: string) => getNextVoucherRenewDate(renew, from).nextDate
  if (day < first) return [first]
  let [from, end] = [first, nextAfter(first)]
  while (end <= day && end < last) [from, end] = [end, nextAfter(end)]
  if (end <= day) return []
  return end < last ? [from, end] : [from]
}

type Coming = Pick<VoucherRenewal, 'renew' | 'since' | 'nextDay' | 'until'> & {
  pack: Pick<SessionVoucher, 'sessions' | 'categorySession'>
}
/** By what rule others follow on it. One that is still to come is the first of its own. */
const renewalOf = (voucher: SessionVoucher, zone: string): Coming | undefined => {
  const { comesAt, renew, renewsUntil, renewalId = '' } = voucher
  if (!comesAt) return db.VoucherRenewals.findOne(renewalId)
  const until = renewsUntil ? dayIn(zone, renewsUntil) : FOR_GOOD
  return renew && { pack: voucher, renew, since: comesAt, nextDay: dayIn(zone, comesAt), until }
}

function packsAfter(voucher: SessionVoucher, session: Paid, zone: string): NextPack[] {
  const { id, comesAt, renew, renewsUntil, renewalId } = voucher
  const { date } = session
  if (comesAt && !renew) {
    const isInForce = comesAt <= date && +date < voucherEnds(voucher) && isOfType(voucher, session)
    const turn = turnOf(voucher, dayIn(zone, comesAt), endDayOf(voucher))
    return isInForce ? [{ key: id, first: id, sessions: Number(voucher.sessions), turn }] : []
  }
  const renewal = renew && isRenewed(voucher, +date) ? renewalOf(voucher, zone) : undefined
  if (!renewal || !isOfType(renewal.pack, session) || (renewal.since && renewal.since > date)) return []
  const keyOf = (day: string) => `${renewalId ?? id} ${day}`
  const sessions = Number(renewal.pack.sessions)
  // A plan's pack holds for one day more.
  const endOf = (day: string) =>
    daysAfter(getNextVoucherRenewDate(renewal.renew, day).nextDate, voucher.generatedBy === 'SUBPLAN' ? 1 : 0)
  return daysFor(renewal.renew, renewal.nextDay, renewal.until, dayIn(zone, date))
    .filter(from => !renewsUntil || from < dayIn(zone, renewsUntil))
    .map((from, _, [first]) => ({
      ...{ key: keyOf(from), first: keyOf(first!), sessions },
      turn: turnOf(voucher, from, endOf(from)),
    }))
}

/**
 * The packs that can pay for what comes at a moment once these have been renewed, the first to come before the others:
 * that of its time, and the one after it, which pays what was left.
 */
export function nextPacksOf(
  clientId: string,
  vouchers: readonly SessionVoucher[],
  session: Paid,
): NextPack[] {
  const client = db.Clients.findOne(clientId)
  if (!client) return []
  // The newest stands first, and speaks for all that it has renewed.
  const newest = new Map(vouchers.toReversed().map(voucher => [voucher.renewalId ?? voucher.id, voucher]))
  const zone = zoneOfClient(client)
  return inTurnFor([...newest.values()].toReversed(), session)
    .flatMap(voucher => packsAfter(voucher, session, zone))
    .sort((one, other) => one.turn.localeCompare(other.turn))
}
