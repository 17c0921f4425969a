import { canManage } from '@/areas/agenda'
import { mayTakeOff } from '@/areas/tasks'
import type { CalEvent } from '@/both/contract/calEvents'
import { callQuietly, Refused } from '@/core/connection'
import type { CalendarItem } from './entries'

/** Whether a session stands on an agenda that I may change. */
export const leads = ({ owner = '' }: NonNullable<CalEvent['payload']>) => canManage('liveSession', { owner })

/** Whether I may take it off a client's calendar. */
export const mayRemove = (item: CalendarItem) =>
  mayTakeOff(item) &&
  !(item.type === 'programMsg' && item.completed) &&
  (item.type !== 'liveSession' || !item.payload || leads(item.payload))

/** A session that begins meanwhile, by the server's clock, stays with all who were there; a message that leaves, too. */
const HAPPENED = ['sessionBegun', 'messageSent']
const leaveHappened = (reason: unknown) => {
  if (!(reason instanceof Refused && HAPPENED.includes(reason.code))) throw reason
}
export const removeWithOthers = ({ _id, type }: CalendarItem) =>
  type === 'nutritionPlan'
    ? callQuietly('removeEventNutritionToClient', { _calEventNutrition: { _id } })
    : callQuietly('removeEventToClient', { _id }).catch(leaveHappened)
