import { subscribe } from '@/core/connection'
import { dayAfter, startOfDay, today } from '@/core/helpers/days'

/** So far the next appointments look ahead. */
export const DAYS_AHEAD = 10

/** Each kind of the own agenda, from the beginning of today: what takes the whole day has no hour to wait for. */
export const subscribeNext = (day = today) => {
  const range = (): [Date, Date, undefined] => [
    startOfDay(day()),
    startOfDay(dayAfter(day(), DAYS_AHEAD + 1)),
    undefined,
  ]
  subscribe('getAllSessionTypes')
  return {
    liveSession: subscribe('allLiveSessionsByMonth', range),
    calEventProf: subscribe('allCalEventsProfByMonth', range),
    reminder: subscribe('allRemindersProfByMonth', range),
    privateEvent: subscribe('allPrivateEventsProfByMonth', range),
  }
}

export const subscribeActivity = () => subscribe('allRecentTasks')

export const askForHome = () => {
  subscribeNext()
  subscribeActivity()
}
