import { plannedAt, plannedDay, type Day } from '@/core/helpers/days'

interface Dated {
  readonly day?: string
  readonly date: Date
}

/** The loaded items of one kind, nearest first. */
export interface Page<Item extends Dated> {
  items: readonly Item[]
  /** The page has reached its limit, so the server may have more items. */
  isFull: boolean
}

export interface DayGroup<Item extends Dated> {
  day: Day
  items: Item[]
}

/**
 * Groups the items of all kinds by day, sorted by time: 1 for ascending, -1 for descending. If a page is full, its last
 * day may be incomplete, so this day and all days after it are left out until more is loaded.
 */
export const groupByDay = <Item extends Dated>(
  pages: readonly Page<Item>[],
  direction: 1 | -1,
): DayGroup<Item>[] => {
  const items = pages.flatMap(page => page.items)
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
