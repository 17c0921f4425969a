import { subscribe } from '@/core/connection'
import { today, type Day } from '@/core/helpers/days'
import { sessionKey } from '@/core/session'
import { periodOf } from '@/kit/calendar/period'

/** Whoever comes back finds the month that was looked at. */
export const shownDay = sessionKey<Day>('default-date-calendar')

/** What the client's own calendar holds in that month. */
export const subscribeMonth = () => {
  const range = (): ['', Date, Date] => {
    const { start, end } = periodOf('month', shownDay.value ?? today())
    return ['', start, end]
  }
  subscribe('getAllSessionTypes')
  subscribe('calEventsNutritionScheduleClient', range)
  return subscribe('calEventsScheduleClient', range)
}
