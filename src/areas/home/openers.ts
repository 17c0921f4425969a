import { shallowRef } from 'vue'
import { openLiveSession } from '@/areas/booking'
import { openWorkout, type CameFrom } from '@/areas/player'
import type { CalendarItem } from '@/areas/calendar'
import type { Day } from '@/core/helpers/days'
import { openStandaloneDialog } from '@/kit/dialogs'
import { go, type RouteName } from '@/core/routing'

declare module '@/kit/dialogs' {
  interface Dialogs {
    reminderClientModal: true
  }
}

export const remindedDay = shallowRef<Day>()
export const openReminders = (day: Day) => {
  remindedDay.value = day
  void openStandaloneDialog('reminderClientModal', () => import('./reminderClientModal.vue'))
}

type Opened = Pick<CalendarItem, '_id' | 'type' | 'completed' | 'payload'> &
  CameFrom & { nutritionPlanId?: string }

const show = (screen: RouteName, { _id, postId }: Opened) =>
  go(screen, undefined, { event: _id, ...(postId && { post: postId }) })
/** The opener for items that clients do not see. */
const hidden = () => {}

const OPENERS: { readonly [T in Opened['type']]: (item: Opened) => unknown } = {
  workout: openWorkout,
  cardio: item => show('cardioView', item),
  videoSession: item => show('videoSessionView', item),
  liveSession: ({ payload }) => payload?._id && openLiveSession(payload._id),
  bodyPhoto: item => show(item.completed ? 'viewPhotos' : 'newPhotos', item),
  bodyStats: item => show(item.completed ? 'metrics' : 'newStats', item),
  registerActivity: ({ _id }) => go('viewCustomEventClient', { calEventId: _id }),
  nutritionPlan: ({ nutritionPlanId }) => go('nutritionPlan', undefined, { plan: nutritionPlanId ?? '' }),
  programMsg: item => show('chat', item),
  programForm: hidden,
  nextProgramStart: hidden,
  archiveClient: hidden,
}

/**
 * Opens an item of the signed-in client's own calendar, on the page that plays, shows or records it. Most of these
 * pages get the item's id in the query parameter `event`, so that a reload shows the same item.
 */
export const openClientEvent = async (item: Opened) => void (await OPENERS[item.type](item))
