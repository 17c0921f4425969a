import { plannedAt, plannedDay, type Day } from '@/core/helpers/days'

interface Dated {
  readonly day?: string
  readonly date: Date
}

/** What the server has sent of one kind, the nearest first. */
export interface Page<Item extends Dated> {
  items: readonly Item[]
  /** There may be more behind the last one. */
  isFull: boolean
}

export interface DayGroup<Item extends Dated> {
  day: Day
  items: Item[]
}

/**
 * Joins several kinds into days, in the direction of time or against it. The day on which a full page ends may go
 * on behind it: this day and all after it wait for the next page.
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
