import { canManage } from '@/areas/agenda'
import { mayRemoveFromCalendar } from '@/areas/tasks'
import type { CalEvent } from '@/both/contract/calEvents'
import { callQuietly, Refused } from '@/core/connection'
import type { CalendarItem } from './entries'

/** Whether the user may change the session on the agenda of its owner. */
export const mayChangeSession = ({ owner = '' }: NonNullable<CalEvent['payload']>) =>
  canManage('liveSession', { owner })

/** Whether the user may remove the item from the client's calendar. */
export const mayRemove = (item: CalendarItem) =>
  mayRemoveFromCalendar(item) &&
  !(item.type === 'programMsg' && item.completed) &&
  (item.type !== 'liveSession' || !item.payload || mayChangeSession(item.payload))

/**
 * The error codes for items that have to stay on the calendar: the session has started, or the message was sent. These
 * errors are ignored, so that the other selected items are still removed.
 */
const REASONS_TO_STAY = ['sessionBegun', 'messageSent']
const ignoreReasonsToStay = (reason: unknown) => {
  if (!(reason instanceof Refused && REASONS_TO_STAY.includes(reason.code))) throw reason
}
/**
 * Removes the item from the client's calendar. Does nothing if the item is a session that has started, or a sent
 * message.
 */
export const removeIfPossible = ({ _id, type }: CalendarItem) =>
  type === 'nutritionPlan'
    ? callQuietly('removeEventNutritionToClient', { _calEventNutrition: { _id } })
    : callQuietly('removeEventToClient', { _id }).catch(ignoreReasonsToStay)
