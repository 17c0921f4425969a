/** Calculates where the entries of a month are drawn, for `MonthCalendar`. */
import { dayAfter, dayOf, weekOf, type Day } from '@/core/helpers/days'
import type { CalendarEntry, Period } from './entries'

/**
 * An entry in one week. `column` is its first day (0 for Monday), `span` the number of its days, and `line` its
 * position below the numbers of the days.
 */
export interface PlacedEntry<Item = unknown> {
  entry: CalendarEntry<Item>
  column: number
  span: number
  line: number
}

const lastDayOf = ({ start, end }: CalendarEntry) =>
  end && end > start ? dayOf(new Date(end.getTime() - 1)) : dayOf(start)

/** Returns whether an entry covers more than one day. */
export const isMultiDay = (entry: CalendarEntry) => lastDayOf(entry) !== dayOf(entry.start)

const lengthOf = ({ start, end }: CalendarEntry) => (end ? end.getTime() - start.getTime() : 0)

/**
 * Sorts by `order`, then by the start. Of entries with the same start, the longest is first. Otherwise, entries keep
 * their order.
 */
export const compareEntries = (one: CalendarEntry, other: CalendarEntry) =>
  (one.order ?? '').localeCompare(other.order ?? '') ||
  one.start.getTime() - other.start.getTime() ||
  lengthOf(other) - lengthOf(one)

/** Puts each entry into the first line that is free on all its days. Leaves out entries of other weeks. */
export const placeEntries = <Item>(week: readonly Day[], entries: readonly CalendarEntry<Item>[]) => {
  const taken: boolean[][] = []
  return entries.flatMap((entry): PlacedEntry<Item>[] => {
    const [first, last] = [dayOf(entry.start), lastDayOf(entry)]
    if (last < week[0]! || first > week.at(-1)!) return []
    const column = Math.max(0, week.indexOf(first))
    const end = last > week.at(-1)! ? week.length - 1 : week.indexOf(last)
    const columns = Array.from({ length: end - column + 1 }, (_, at) => column + at)
    let line = 0
    while (columns.some(at => taken[line]?.[at])) line++
    taken[line] ??= []
    for (const at of columns) taken[line]![at] = true
    return [{ entry, column, span: columns.length, line }]
  })
}

export const weeksIn = ({ start, end }: Period) => {
  const weeks: Day[][] = []
  for (let day = dayOf(start); day < dayOf(end); day = dayAfter(day, 7)) weeks.push(weekOf(day))
  return weeks
}
