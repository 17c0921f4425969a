import type { RenewalRule, SessionVoucher } from '@/both/contract/vouchers'
import { isOfType, isRenewed, voucherEnds, type Paid } from '@/both/sessionVouchers'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { db } from '../../store/store'
import type { VoucherRenewal } from '../../store/serverTables'
import { atLocal, dayIn } from '../../time/timeZones'
import { zoneOfClient } from './ending'

/** A pack that is not there yet. */
interface NextPack {
  /** The same for all that it will pay for. */
  key: string
  sessions: number
  /** What nobody has paid by then, since the first one was given, it pays first. */
  since?: Date
  /** In milliseconds. */
  until: number
}

/** Between which two days on which packs come a day lies, from the first of them to the last. */
function spanOf(renew: RenewalRule, first: string, last: string, day: string) {
  const nextAfter = (from: string) => getNextVoucherRenewDate(renew, from).nextDate
  let [from, end] = [first, nextAfter(first)]
  while (end <= day && end < last) [from, end] = [end, nextAfter(end)]
  return end > day ? { from, end } : undefined
}

type Coming = Pick<VoucherRenewal, 'renew' | 'since' | 'nextDay' | 'until'> & {
  pack: Pick<SessionVoucher, 'sessions' | 'categorySession'>
}
/** By what rule others follow on it. One that is still to come is the first of its own. */
const renewalOf = (voucher: SessionVoucher, zone: string): Coming | undefined => {
  const { comesAt, renew, renewsUntil, renewalId = '' } = voucher
  if (!comesAt) return db.VoucherRenewals.findOne(renewalId)
  const until = renewsUntil ? dayIn(zone, renewsUntil) : '9999-12-31'
  return renew && { pack: voucher, renew, since: comesAt, nextDay: dayIn(zone, comesAt), until }
}

/** The pack that will pay for what comes at a moment, when this one has been renewed; nothing, when none comes by then. */
export function nextPackOf(clientId: string, voucher: SessionVoucher, session: Paid): NextPack | undefined {
  const client = db.Clients.findOne(clientId)
  const { id, comesAt, renew, renewsUntil } = voucher
  if (!client || (renew && !isRenewed(voucher, +session.date))) return undefined
  if (comesAt && !renew)
    return { key: id, sessions: Number(voucher.sessions), since: comesAt, until: voucherEnds(voucher) }
  const zone = zoneOfClient(client)
  const renewal = renewalOf(voucher, zone)
  const span = renewal && spanOf(renewal.renew, renewal.nextDay, renewal.until, dayIn(zone, session.date))
  const isInTime = span && !(renewsUntil && dayIn(zone, renewsUntil) <= span.from)
  if (!isInTime || !isOfType(renewal.pack, session)) return undefined
  return {
    key: `${voucher.renewalId ?? id} ${span.end}`,
    sessions: Number(renewal.pack.sessions),
    since: span.from === renewal.nextDay ? renewal.since : atLocal(span.from, 0, zone),
    until: +atLocal(span.end, 0, zone),
  }
}
