import type { Client } from '@/both/contract/clients'
import type { SessionVoucher } from '@/both/contract/vouchers'
import { endOfRenewals } from '@/both/sessionVouchers'
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { db } from '../../store/store'
import type { VoucherRenewal } from '../../store/serverTables'
import { now } from '../../time/clock'
import { atLocal } from '../../time/timeZones'
import { zoneOfClient } from './expiry'
import { comesWithPlan, planVoucherEnd, renewalOfNext } from './planVouchers'

interface Renewal extends Pick<VoucherRenewal, '_id' | 'renew' | 'since' | 'nextDay' | 'until'> {
  pack: Omit<SessionVoucher, 'id'>
}

/**
 * Future vouchers are only calculated for five years. Without this limit, a session in the year 2900 would block the
 * server for seconds.
 */
const FIVE_YEARS = 5 * 365 * 24 * 3_600_000

/** Returns the vouchers that a renewal will bring, up to and including the first voucher after the time `last`. */
function vouchersOfRenewal(
  client: Client,
  { _id: renewalId, pack, renew, until, ...next }: Renewal,
  last: Date,
) {
  const isOfPlan = pack.generatedBy === 'SUBPLAN'
  const renewalEnd = isOfPlan ? endOfRenewals(client.subscriptionData, pack.sessionVoucherId) : undefined
  const zone = zoneOfClient(client)
  const comesOn = (day: string) => (isOfPlan ? comesWithPlan(client, day) : atLocal(day, 0, zone))
  const vouchers: SessionVoucher[] = []
  let { nextDay: day, since: renewsSince } = next
  while (day < until && !(renewsSince && renewsSince > last)) {
    const [id, comesAt] = [`${renewalId} ${day}`, comesOn(day)]
    if (renewalEnd && comesAt >= renewalEnd) break
    day = getNextVoucherRenewDate(renew, day).nextDate
    const { endsAt } = isOfPlan ? planVoucherEnd(client, day) : { endsAt: comesOn(day) }
    vouchers.push({ ...pack, id, renewalId, renewsSince, comesAt, endsAt })
    renewsSince = comesAt
  }
  return vouchers
}

/**
 * Returns the vouchers that a client will get if nothing changes: for each renewal, up to and including the first
 * voucher after the time `last`.
 */
export function nextVouchersOf(client: Client, last: Date): SessionVoucher[] {
  const { nextPacks = [] } = client.subscriptionData
  const renewals: Renewal[] = [
    ...db.VoucherRenewals.find({ clientId: client._id }),
    ...nextPacks.flatMap(voucher => (voucher.renew ? renewalOfNext(client, voucher) : [])),
  ]
  const single = nextPacks.filter(({ renew }) => !renew)
  const until = new Date(Math.min(+last, +now() + FIVE_YEARS))
  // The newest voucher comes first, as in the client's document.
  return [...single, ...renewals.flatMap(renewal => vouchersOfRenewal(client, renewal, until))].toReversed()
}
