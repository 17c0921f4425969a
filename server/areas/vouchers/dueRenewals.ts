import { getNextVoucherRenewDate } from '@/both/voucherRenewal'
import { onDue } from '../../work/dueWork'
import { db } from '../../store/store'
import { dayIn } from '../../time/timeZones'
import { endOf, zoneOfClient } from './ending'
import { renewPlanPacks } from './ofPlans'
import { addRenewed, endRenewal, KIND, moveRenewal, renewsBy } from './renewing'

onDue<string>(KIND, (renewalId, at) => {
  const renewal = db.VoucherRenewals.findOne(renewalId)
  const client = renewal && db.Clients.findOne(renewal.clientId)
  if (!client) return
  const { pack, renew, until } = renewal
  if (pack.generatedBy === 'SUBPLAN') return renewPlanPacks(client._id, at)
  const zone = zoneOfClient(client)
  const today = dayIn(zone)
  const { nextDate: nextDay } = getNextVoucherRenewDate(renew, renewal.nextDay)
  const isLast = nextDay >= until
  const end = isLast ? endOf({ expirationDate: nextDay }, zone) : renewsBy({ ...renewal, nextDay }, zone)
  // After a long stop, what nobody could have used any more is left out.
  if (nextDay > today) addRenewed(renewalId, renewal.nextDay, { ...pack, ...end })
  if (isLast) endRenewal(renewalId)
  else moveRenewal(renewal, nextDay, zone)
})
