import { atNoon, dayAfter, dayOf, startOfDay, weekOf, type Day } from '@/core/helpers/days'
import type { CalendarView, Period } from './entries'

const daysOf = (view: CalendarView, day: Day): [first: Day, last: Day] => {
  if (view === 'day') return [day, day]
  if (view !== 'month') return [weekOf(day)[0]!, weekOf(day)[6]!]
  const [year, month] = [atNoon(day).getFullYear(), atNoon(day).getMonth()]
  const [first, last] = [new Date(year, month, 1, 12), new Date(year, month + 1, 0, 12)]
  return [weekOf(dayOf(first))[0]!, weekOf(dayOf(last))[6]!]
}

/**
 * Returns the period that a calendar will show and emit as `shown`. A screen can load the entries of this period while
 * the code of the calendar is still loading.
 */
export const periodOf = (view: CalendarView, day: Day): Period => {
  const [first, last] = daysOf(view, day)
  return { start: startOfDay(first), end: startOfDay(dayAfter(last)), allDay: true }
}
