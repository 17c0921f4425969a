import { subscribe } from '@/core/connection'
import { dayAfter, startOfDay, today } from '@/core/helpers/days'
import { useAttention } from './attention'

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

/** Below half of the week's tasks, those who are nearest to it come first. */
export const FIRST_ORDER = -1

export const askForHome = () => {
  subscribeNext()
  subscribeActivity()
  subscribe('clientCounts')
  useAttention('behind', () => FIRST_ORDER)
  useAttention('waiting')
  useAttention('ended')
  useAttention('canceled')
}
