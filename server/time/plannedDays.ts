/**
 * Most tasks on a client's calendar are planned for a day, not for a time. They have a `day` such as 2027-01-31, which
 * is the same in every time zone, and a `date`, which is a moment on this day. Sessions and messages only have a
 * `date`.
 */
import type { CalEventType } from '@/both/contract/calEvents'
import { daysBetween } from '@/both/days'
import type { Selector } from '@/both/selector'
import type { Table } from '@/both/tables'
import { atLocal, dayIn, zoneOf } from './timeZones'

export { daysAfter, daysBetween } from '@/both/days'

const DAY = 24 * 3_600_000

/** Sessions and messages are planned for a time, everything else for a day. */
export const hasHour = (type: CalEventType | 'nutritionPlan') =>
  type === 'liveSession' || type === 'programMsg'

/**
 * Returns the `day` and the `date` to store for something that is planned for a day. The date has to be on this day in
 * all given time zones: noon in Mexico is already the next day in Japan. Uses `named` if it is on this day in all
 * zones, or else noon in the first zone. If neither is possible, uses the middle of the hours that belong to this day
 * in all zones.
 */
export function dayWithMoment(day: string, zones: readonly [string, ...string[]], named?: Date) {
  const noon = atLocal(day, 12, zones[0])
  const isOnDay = (moment: Date) => zones.every(zone => dayIn(zone, moment) === day)
  const date = [named ?? noon, noon].find(isOnDay)
  if (date) return { day, date }
  const start = Math.max(...zones.map(zone => atLocal(day, 0, zone).getTime()))
  const end = Math.min(...zones.map(zone => atLocal(day, 24, zone).getTime()))
  return { day, date: start < end ? new Date((start + end) / 2) : noon }
}

export interface Planned {
  readonly day?: string
  readonly date: Date
}

/**
 * Returns the values that a page has sent, without the `day` if the page has changed only the `date`. Pages of an older
 * version of the application do not know the field `day`, and send its old value.
 */
export const withoutOldDay = <Sent extends Partial<Planned>>(stored: Planned, sent: Sent): Sent =>
  sent.day === stored.day && sent.date && sent.date.getTime() !== stored.date.getTime()
    ? { ...sent, day: undefined }
    : sent

/** A day in the user's time zone, and the moment at which it begins there. */
export interface LocalDay {
  today: string
  midnight: Date
}

/**
 * Returns the day that a page has sent or, if there is none, the day of its `date` in the caller's time zone. `date`
 * has to be the moment at which the day begins.
 */
export const localDayOf = ({ userId }: { userId?: string }, { day, date }: Planned): LocalDay => ({
  today: day ?? dayIn(zoneOf(userId), date),
  midnight: date,
})

/** Selects everything that is planned for this day or later. */
export const fromDay = ({ today, midnight }: LocalDay): Selector => ({
  $and: [{ $or: [{ day: { $gte: today } }, { day: null, date: { $gte: midnight } }] }],
})

/** Finds the nearest planned items: from today on (1), or from yesterday backwards (-1). */
export function findNearest<T extends Planned & { _id: string }>(
  table: Table<T>,
  wanted: Selector,
  { today, midnight, direction, limit }: LocalDay & { direction: 1 | -1; limit: number },
  options: { readonly fields?: { readonly [path: string]: 0 | 1 } } = {},
): T[] {
  const comparison = direction === 1 ? '$gte' : '$lt'
  const find = (time: Selector, sort: { readonly [path: string]: 1 | -1 }) =>
    table.find({ ...wanted, ...time }, { ...options, sort, limit }) as readonly T[]
  // Always sorts by `date` in ascending order, so that the tasks of one day have the same order for both values of
  // `direction`.
  const plannedForDay = find({ day: { [comparison]: today } }, { day: direction, date: 1 })
  const plannedForTime = find({ day: null, date: { [comparison]: midnight } }, { date: direction })
  const noon = midnight.getTime() + DAY / 2
  const timeOf = ({ day, date }: Planned) => (day ? noon + daysBetween(today, day) * DAY : date.getTime())
  return [...plannedForDay, ...plannedForTime]
    .sort((one, other) => direction * (timeOf(one) - timeOf(other)))
    .slice(0, limit)
}
