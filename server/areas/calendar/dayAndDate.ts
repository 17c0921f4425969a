import type { CalEventType } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { Caller } from '../../rights/caller'
import { dayWithMoment, hasHour, type Planned } from '../../time/plannedDays'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'

/**
 * Returns the `day` and the `date` to store for an event. Sessions and messages only have a `date`. Other events also
 * have a `day`, by default the day of `date` in the caller's time zone.
 */
export function dayAndDateFor(
  { type, day, date }: Planned & { type: CalEventType | 'nutritionPlan' },
  caller: Caller,
  client: Client,
) {
  if (hasHour(type)) return { day: undefined, date }
  const { professionalId } = client.subscriptionData
  const other = caller.role === 'client' ? db.Professionals.findOne(professionalId)?.userId : client.userId
  const zone = zoneOf(caller.userId)
  return dayWithMoment(day ?? dayIn(zone, date), [zone, zoneOf(other, caller.userId)], date)
}
