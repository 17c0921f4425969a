import { addDays, dayOf } from '@/core/helpers/days'
import { sessionKey } from '@/core/session'

/** One day of the week strip. `id` joins year, month (January is 0) and day; it is compared, never read back. */
export interface WeekDay {
  id: string
  name: string[]
  day: number
  fullday: Date
}

export const weekView = sessionKey<WeekDay[]>('weekView')
export const selectedDay = sessionKey<string>('selectedDay')
export const dayForWeek = sessionKey<Date>('dayForWeek')

const FIRST_LETTERS = ['D', 'L', 'M', 'M', 'J', 'V', 'S']

export const dayId = (date: Date) => `${date.getFullYear()}${date.getMonth()}${date.getDate()}`

/** Ids repeat within a year, so whether two dates are one day is never asked of them. */
export const isSameDate = (one: Date, other: Date) => one.toDateString() === other.toDateString()

/** The week that holds the date, Monday first. */
export const weekOfDate = (date: Date): WeekDay[] => {
  const monday = addDays(date, -((date.getDay() + 6) % 7))
  return Array.from({ length: 7 }, (_, index) => {
    const fullday = addDays(monday, index)
    return { id: dayId(fullday), name: [FIRST_LETTERS[fullday.getDay()]!], day: fullday.getDate(), fullday }
  })
}

/** The day that the strip shows as chosen. */
export const chosenDay = () =>
  dayOf(weekView.value?.find(({ id }) => id === selectedDay.value)?.fullday ?? new Date())
export const startWithToday = () => [weekView, selectedDay, dayForWeek].forEach(key => key.clear())
