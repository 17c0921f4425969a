import { subscribe } from '@/core/connection'
import { today, type Day } from '@/core/helpers/days'
import { sessionKey } from '@/core/session'
import { periodOf } from '@/kit/calendar/period'

/** A day of the visible month. Stored, so that the client returns to the same month. */
export const shownDay = sessionKey<Day>('default-date-calendar')

/** Subscribes to the client's own calendar for the visible month. */
export const subscribeMonth = () => {
  const range = (): ['', Date, Date] => {
    const { start, end } = periodOf('month', shownDay.value ?? today())
    return ['', start, end]
  }
  subscribe('getAllSessionTypes')
  subscribe('calEventsNutritionScheduleClient', range)
  return subscribe('calEventsScheduleClient', range)
}
