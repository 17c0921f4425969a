import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { onDue } from '../../work/dueWork'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { endOf, zoneOfClient } from './ending'
import { renewPlanPacks } from './ofPlans'
import { addVoucher, endRenewal, KIND, moveRenewal, renewedBy, renewsBy } from './renewing'

onDue<string>(KIND, (renewalId, at) => {
  const renewal = db.VoucherRenewals.findOne(renewalId)
  const client = renewal && db.Clients.findOne(renewal.clientId)
  if (!client) return
  const { pack, renew, until } = renewal
  if (pack.generatedBy === 'SUBPLAN') return renewPlanPacks(client._id, at)
  const zone = zoneOfClient(client)
  const today = dayIn(zone)
  const renewed = { ...pack, ...renewedBy(renewal) }
  const { nextDate: nextDay } = getNextVoucherRenewDate(renew, renewal.nextDay)
  if (nextDay < until) {
    moveRenewal(renewal, nextDay, zone)
    // After a long stop, what nobody could have used any more is left out.
    if (nextDay > today) addVoucher(client._id, { ...renewed, ...renewsBy({ ...renewal, nextDay }, zone) })
    return
  }
  endRenewal(renewalId)
  if (nextDay > today) addVoucher(client._id, { ...renewed, ...endOf({ expirationDate: nextDay }, zone) })
})
