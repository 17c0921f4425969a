import { plannedAt, plannedDay, type Day } from '@/core/helpers/days'
import { inPlannedOrder } from '@/core/helpers/plannedOrder'

interface Dated {
  readonly _id: string
  readonly day?: string
  readonly date: Date
}

/** The loaded items of one type. The items closest to today are first. */
export interface Page<Item extends Dated> {
  items: readonly Item[]
  /** Whether the response has reached the limit of items. The server may then have more items. */
  isFull: boolean
}

export interface DayGroup<Item extends Dated> {
  day: Day
  items: Item[]
}

/**
 * Groups the items of all types by day. `direction` is 1 for ascending and -1 for descending dates. Leaves out days for
 * which the server may have more items.
 */
export const groupByDay = <Item extends Dated>(
  pages: readonly Page<Item>[],
  direction: 1 | -1,
): DayGroup<Item>[] => {
  const items = pages.flatMap(page => inPlannedOrder(page.items))
  items.sort((one, other) => direction * (plannedAt(one).getTime() - plannedAt(other).getTime()))
  const days = new Map<Day, Item[]>()
  for (const item of items) {
    const day = plannedDay(item)
    days.set(day, [...(days.get(day) ?? []), item])
  }
  const ends = pages.flatMap(page => (page.isFull ? plannedDay(page.items.at(-1)!) : []))
  const isWhole = (day: Day) => ends.every(end => (direction === 1 ? day < end : day > end))
  return [...days].flatMap(([day, ofDay]) => (isWhole(day) ? { day, items: ofDay } : []))
}
