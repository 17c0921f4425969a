import type { SessionVoucher } from '@/both/contract/vouchers'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { db } from '../../store/store'
import { atLocal, dayIn } from '../../time/timeZones'
import { zoneOfClient } from './ending'
import { isPlanOver } from './ofPlans'

/**
 * From when until when the pack is valid that will pay for what comes at a moment, when this one has been renewed. What
 * nobody has paid by then is paid first. Nothing, when no pack comes for that day.
 */
export function timeOfNextPack({ renewalId }: SessionVoucher, date: Date) {
  const renewal = db.VoucherRenewals.findOne(renewalId ?? '')
  const client = renewal && db.Clients.findOne(renewal.clientId)
  if (!client) return undefined
  const zone = zoneOfClient(client)
  const day = dayIn(zone, date)
  const nextAfter = (from: string) => getNextVoucherRenewDate(renewal.renew, from).nextDate
  let from = renewal.nextDay
  let end = nextAfter(from)
  while (end <= day && end < renewal.until) [from, end] = [end, nextAfter(end)]
  if (end <= day || (renewal.pack.generatedBy === 'SUBPLAN' && isPlanOver(client, from))) return undefined
  return {
    from: from === renewal.nextDay ? renewal.since : atLocal(from, 0, zone),
    until: atLocal(end, 0, zone),
  }
}
