import { subscribe } from '@/core/connection'
import { today, type Day } from '@/core/helpers/days'
import { sessionKey } from '@/core/session'
import { fetchCalendar, periodOf, type Stretch } from '@/kit/calendar'

/** Whoever comes back finds the month that was looked at. */
export const shownDay = sessionKey<Day>('default-date-calendar')
export const firstShown = () => periodOf('month', shownDay.value ?? today())

/** The client's own calendar, by what of it is on screen. */
export const subscribeMonth = (shown: () => Stretch) => {
  const range = (): ['', Date, Date] => ['', shown().start, shown().end]
  subscribe('getAllSessionTypes')
  subscribe('calEventsNutritionScheduleClient', range)
  return subscribe('calEventsScheduleClient', range)
}

export const askForMonth = () => {
  fetchCalendar()
  subscribeMonth(firstShown)
}
