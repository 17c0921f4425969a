import { isAllDay } from '@/both/agendaKinds'
import type { AgendaItem } from '@/both/contract/agenda'
import type { Caller } from '../../rights/caller'
import { membersOf, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { dayWithMoment, type Planned } from '../../time/plannedDays'
import { dayIn, zoneOf } from '../../time/timeZones'

type Timed = Planned & Pick<AgendaItem, 'duration'> & { allDay?: boolean }

/**
 * Returns a function that computes the `day` and the `date` of an item. For an item that lasts the whole day, the
 * `date` is on this day in the time zones of the caller, the team and the clients.
 */
export function daysFor(caller: Caller, clientIds: readonly string[] = []) {
  let zones: Set<string> | undefined
  const findZones = () => {
    const people = [
      ...db.Professionals.find({ _id: { $in: membersOf(teamOf(caller)) } }),
      ...db.Clients.find({ _id: { $in: [...clientIds] } }),
    ]
    return new Set(people.map(({ userId }) => zoneOf(userId, caller.userId)))
  }
  return ({ day, date, ...item }: Timed): Planned => {
    if (!isAllDay(item)) return { day: undefined, date }
    const zone = zoneOf(caller.userId)
    return dayWithMoment(day ?? dayIn(zone, date), [zone, ...(zones ??= findZones())], date)
  }
}
