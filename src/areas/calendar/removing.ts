import { canManage } from '@/areas/agenda'
import { mayRemoveFromCalendar } from '@/areas/tasks'
import type { CalEvent } from '@/both/contract/calEvents'
import { callQuietly, Refused } from '@/core/connection'
import type { CalendarItem } from './entries'

/** Whether the user may change the session on the agenda of its owner. */
export const leads = ({ owner = '' }: NonNullable<CalEvent['payload']>) => canManage('liveSession', { owner })

/** Whether the user may remove the item from the client's calendar. */
export const mayRemove = (item: CalendarItem) =>
  mayRemoveFromCalendar(item) &&
  !(item.type === 'programMsg' && item.completed) &&
  (item.type !== 'liveSession' || !item.payload || leads(item.payload))

/**
 * Sessions that have started and messages that were sent stay on the calendar. The server may refuse such an item,
 * because its clock decides. The other items are still deleted.
 */
const HAPPENED = ['sessionBegun', 'messageSent']
const leaveHappened = (reason: unknown) => {
  if (!(reason instanceof Refused && HAPPENED.includes(reason.code))) throw reason
}
export const removeIfPossible = ({ _id, type }: CalendarItem) =>
  type === 'nutritionPlan'
    ? callQuietly('removeEventNutritionToClient', { _calEventNutrition: { _id } })
    : callQuietly('removeEventToClient', { _id }).catch(leaveHappened)
