import { monthsAfter } from '@/both/days'
import { dayAfter, weekOf, type Day } from '@/core/helpers/days'

export const firstOfMonth = (day: Day) => `${day.slice(0, 8)}01` as Day
export const lastOfMonth = (day: Day) => dayAfter(monthsAfter(firstOfMonth(day), 1), -1)

/** Returns six weeks of seven days. Days of other months are undefined. */
export const weeksOfMonth = (day: Day) => {
  const first = firstOfMonth(day)
  return Array.from({ length: 6 }, (_, week) =>
    weekOf(dayAfter(first, 7 * week)).map(shown => (firstOfMonth(shown) === first ? shown : undefined)),
  )
}

/** Returns the names from Monday to Sunday. 1 January 2024 was a Monday. */
export const weekdayNames = (language?: string) =>
  Array.from({ length: 7 }, (_, weekday) => {
    const date = new Date(2024, 0, 1 + weekday, 12)
    const nameAs = (style: 'narrow' | 'long') =>
      new Intl.DateTimeFormat(language, { weekday: style }).format(date)
    return { letter: nameAs('narrow'), name: nameAs('long') }
  })

export const monthNames = (language?: string) => {
  const names = new Intl.DateTimeFormat(language, { month: 'long' })
  return Array.from({ length: 12 }, (_, month) => names.format(new Date(2024, month, 1, 12)))
}
