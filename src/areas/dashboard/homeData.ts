import { subscribe } from '@/core/connection'
import { dayAfter, startOfDay, today } from '@/core/helpers/days'
import { useAttention } from './attention'

/** The home page shows the appointments of this many days. */
export const DAYS_AHEAD = 10

/** Subscribes to the user's own agenda from `day` on. Starts at midnight, because all-day items have no time. */
export const subscribeAgenda = (day = today) => {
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

/** The initial sort order of `PendingActivities`: -1 shows the highest percentage first. */
export const INITIAL_ORDER = -1

/** Loads the data of the home page in advance, before the page itself has loaded. */
export const loadHomeData = () => {
  subscribeAgenda()
  subscribeActivity()
  subscribe('clientCounts')
  useAttention('behind', () => INITIAL_ORDER)
  useAttention('waiting')
  useAttention('ended')
  useAttention('canceled')
}
