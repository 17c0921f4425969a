import { shallowRef } from 'vue'
import { openLiveSession } from '@/areas/booking'
import { openWorkout, type CameFrom } from '@/areas/player'
import type { CalendarItem } from '@/areas/calendar'
import type { Day } from '@/core/helpers/days'
import { openBeside } from '@/kit/dialogs'
import { go, type RouteName } from '@/core/routing'

declare module '@/kit/dialogs' {
  interface Dialogs {
    reminderClientModal: true
  }
}

export const remindedDay = shallowRef<Day>()
export const openReminders = (day: Day) => {
  remindedDay.value = day
  void openBeside('reminderClientModal', () => import('./reminderClientModal.vue'))
}

type Opened = Pick<CalendarItem, '_id' | 'type' | 'completed' | 'payload'> & { nutritionPlanId?: string }

const screenOf = ({ type, completed }: Opened): RouteName | undefined => {
  if (type === 'cardio') return 'cardioView'
  if (type === 'videoSession') return 'videoSessionView'
  if (type === 'bodyPhoto') return completed ? 'viewPhotos' : 'newPhotos'
  if (type === 'bodyStats') return completed ? 'metrics' : 'newStats'
  return type === 'programMsg' ? 'chat' : undefined
}

/**
 * For clients: opens an item of their own calendar where it is played, shown or recorded. The address names it as
 * `event`, so that it is still there after a reload.
 */
export const openClientEvent = async (item: Opened & CameFrom) => {
  const { _id, type, payload, nutritionPlanId, postId } = item
  if (type === 'workout') return openWorkout(item)
  if (type === 'registerActivity') return go('viewCustomEventClient', { calEventId: _id })
  if (type === 'nutritionPlan') return go('nutritionPlan', undefined, { plan: nutritionPlanId ?? '' })
  if (type === 'liveSession') return payload?._id && openLiveSession(payload._id)
  const screen = screenOf(item)
  if (screen) await go(screen, undefined, { event: _id, ...(postId && { post: postId }) })
}
