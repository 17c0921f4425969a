/** Renews vouchers when they are due: adds the next voucher, and schedules the following renewal. */
import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { onDue, findDueTime } from '../../work/dueWork'
import type { VoucherRenewal } from '../../store/serverTables'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { endOf, zoneOfClient } from './expiry'
import { renewPlanVouchers } from './planVouchers'
import { addRenewed, endRenewal, KIND, moveRenewal, renewalFields } from './renewals'

onDue<string>(KIND, (renewalId, at) => {
  const clientId = db.VoucherRenewals.findOne(renewalId)?.clientId
  if (!clientId) return
  const isDue = ({ _id }: VoucherRenewal) => _id === renewalId || findDueTime(KIND, _id)?.getTime() === +at
  // Adds all vouchers that are due at the same time before one of them pays for a session. `nextVouchersOf` relies on this
  // order.
  for (const renewal of db.VoucherRenewals.find({ clientId }).filter(isDue)) renewVoucher(renewal, at)
})

function renewVoucher(renewal: VoucherRenewal, at: Date) {
  const { _id: renewalId, clientId, pack, renew, until } = renewal
  const client = db.Clients.findOne(clientId)
  if (!client) return
  if (pack.generatedBy === 'SUBPLAN') return renewPlanVouchers(clientId, at)
  const zone = zoneOfClient(client)
  const today = dayIn(zone)
  const { nextDate: nextDay } = getNextVoucherRenewDate(renew, renewal.nextDay)
  const isLast = nextDay >= until
  const end = isLast ? endOf({ expirationDate: nextDay }, zone) : renewalFields({ ...renewal, nextDay }, zone)
  // If the server was stopped for a long time, the voucher may have expired already. Then it is not added.
  if (nextDay > today) addRenewed(renewal, at, { ...pack, ...end })
  if (isLast) endRenewal(renewalId)
  else moveRenewal(renewal, nextDay, zone)
}
