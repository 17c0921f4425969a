import { addDays, dayOf, type Day } from '@/core/helpers/days'
import { sessionKey } from '@/core/session'

/**
 * One day of the week strip. `id` joins year, month (January is 0) and day; it is compared within a week, as ids repeat
 * within a year, and never read back.
 */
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

/** The week that holds the date, Monday first. */
export const weekOfDate = (date: Date): WeekDay[] => {
  const monday = addDays(date, -((date.getDay() + 6) % 7))
  return Array.from({ length: 7 }, (_, index) => {
    const fullday = addDays(monday, index)
    return { id: dayId(fullday), name: [FIRST_LETTERS[fullday.getDay()]!], day: fullday.getDate(), fullday }
  })
}

/** The day that the strip shows as chosen; until one is, it is today. */
export const chosenDay = (today: Day) => {
  const chosen = weekView.value?.find(({ id }) => id === selectedDay.value)
  return chosen ? dayOf(chosen.fullday) : today
}
export const startWithToday = () => [weekView, selectedDay, dayForWeek].forEach(key => key.clear())
