import type { CalEventType } from '@/both/contract/calEvents'
import type { Selector } from '@/both/selector'
import type { Table } from '@/both/tables'
import { atLocal, dayIn, zoneOf } from './timeZones'

export { daysAfter } from '@/both/days'

const DAY = 24 * 3_600_000

/** All the rest on a client's calendar is planned for a day, which is the same wherever it is read. */
export const hasHour = (type: CalEventType | 'nutritionPlan') =>
  type === 'liveSession' || type === 'programMsg'

export const daysBetween = (day: string, later: string) => (Date.parse(later) - Date.parse(day)) / DAY

/**
 * A day, with the moment that stands for it where moments are read. It has to fall on that day in all these zones:
 * noon in Mexico is tomorrow in Japan. What was named will do, or noon in the first zone; else it is the middle of the
 * hours that all these days share, if there are any.
 */
export function forDay(day: string, zones: readonly [string, ...string[]], named?: Date) {
  const noon = atLocal(day, 12, zones[0])
  const isThere = (moment: Date) => zones.every(zone => dayIn(zone, moment) === day)
  const date = [named ?? noon, noon].find(isThere)
  if (date) return { day, date }
  const start = Math.max(...zones.map(zone => atLocal(day, 0, zone).getTime()))
  const end = Math.min(...zones.map(zone => atLocal(day, 24, zone).getTime()))
  return { day, date: start < end ? new Date((start + end) / 2) : noon }
}

export interface Planned {
  readonly day?: string
  readonly date: Date
}

/** Whoever knows no days sends the stored one along with a new moment, which counts then. */
export const withoutOldDay = <Sent extends Partial<Planned>>(stored: Planned, sent: Sent): Sent =>
  sent.day === stored.day && sent.date && sent.date.getTime() !== stored.date.getTime()
    ? { ...sent, day: undefined }
    : sent

/** Where somebody looks at a calendar: the day that it is there, and the moment at which it began. */
export interface Here {
  today: string
  midnight: Date
}

/** The day that a call names, or else that of its moment where the caller is. */
export const hereOf = ({ userId }: { userId?: string }, { day, date }: Planned): Here => ({
  today: day ?? dayIn(zoneOf(userId), date),
  midnight: date,
})

/** What is planned from a day on; what has an hour, from where that day begins. */
export const fromDay = ({ today, midnight }: Here): Selector => ({
  $and: [{ $or: [{ day: { $gte: today } }, { day: null, date: { $gte: midnight } }] }],
})

/** The nearest that is planned from today on, or back from yesterday. */
export function findNearest<T extends Planned & { _id: string }>(
  table: Table<T>,
  wanted: Selector,
  { today, midnight, direction, limit }: Here & { direction: 1 | -1; limit: number },
  options: { readonly fields?: { readonly [path: string]: 0 | 1 } } = {},
): T[] {
  const side = direction === 1 ? '$gte' : '$lt'
  const find = (time: Selector, sort: { readonly [path: string]: 1 | -1 }) =>
    table.find({ ...wanted, ...time }, { ...options, sort, limit }) as readonly T[]
  // Within a day its tasks keep their order, whichever way the days go.
  const ofDays = find({ day: { [side]: today } }, { day: direction, date: 1 })
  const atHours = find({ day: null, date: { [side]: midnight } }, { date: direction })
  const noon = midnight.getTime() + DAY / 2
  const timeOf = ({ day, date }: Planned) => (day ? noon + daysBetween(today, day) * DAY : date.getTime())
  return [...ofDays, ...atHours]
    .sort((one, other) => direction * (timeOf(one) - timeOf(other)))
    .slice(0, limit)
}
