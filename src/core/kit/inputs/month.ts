import { atNoon, dayOf, type Day } from '@/core/helpers/days'

/** The day that lies so many days or months away; the 31st gives the last day of a shorter month. */
export const moveDay = (day: Day, { days = 0, months = 0 }) => {
  const date = atNoon(day)
  const lastOfMonth = new Date(date.getFullYear(), date.getMonth() + months + 1, 0, 12).getDate()
  const dayOfMonth = Math.min(date.getDate(), lastOfMonth)
  return dayOf(new Date(date.getFullYear(), date.getMonth() + months, dayOfMonth + days, 12))
}

export const firstOfMonth = (day: Day) => `${day.slice(0, 8)}01` as Day
export const lastOfMonth = (day: Day) => moveDay(moveDay(firstOfMonth(day), { months: 1 }), { days: -1 })

/** Monday is 0. */
export const weekdayOf = (day: Day) => (atNoon(day).getDay() + 6) % 7

/** Six weeks from Monday, with gaps before the first and after the last day of the month. */
export const weeksOfMonth = (day: Day) => {
  const first = firstOfMonth(day)
  const offset = weekdayOf(first)
  return Array.from({ length: 6 }, (_, week) =>
    Array.from({ length: 7 }, (_, weekday) => {
      const shown = moveDay(first, { days: week * 7 + weekday - offset })
      return firstOfMonth(shown) === first ? shown : undefined
    }),
  )
}

/** From Monday; 1 January 2024 was one. */
export const weekdayNames = (language?: string) =>
  Array.from({ length: 7 }, (_, weekday) => {
    const date = new Date(2024, 0, 1 + weekday, 12)
    const nameAs = (style: 'narrow' | 'long') => date.toLocaleDateString(language, { weekday: style })
    return { letter: nameAs('narrow'), name: nameAs('long') }
  })

export const monthNames = (language?: string) =>
  Array.from({ length: 12 }, (_, month) =>
    new Date(2024, month, 1, 12).toLocaleDateString(language, { month: 'long' }),
  )
