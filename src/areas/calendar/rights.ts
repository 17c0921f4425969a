/**
 * Decides which items of a client's calendar the user may remove, edit and move. The server checks the permissions, too
 * (`server/areas/calendar/calEvents.ts`), but lets users edit and move completed and fixed items, except sent messages.
 * To move a session that has begun into the future, collaborators may need more permissions (`permitPastChange`).
 */
import { canManage } from '@/areas/agenda'
import { mayPlan } from '@/areas/tasks'
import type { CalEvent } from '@/both/contract/calEvents'
import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { business, formerCollaborators, isRole, professional, teamCollaborators } from '@/core/whoAmI'
import type { CalendarItem } from './entries'

/** Whether the user may change the session on the agenda of its owner. Some old events do not name their session. */
const mayChangeSession = ({ payload }: Pick<CalEvent, 'payload'>) =>
  !!payload?._id && canManage('liveSession', { owner: payload.owner ?? '' })

/**
 * Sessions can only be removed before they begin, because past sessions show who took part and who has paid. The client
 * then loses the place, but the session stays on the agenda. Other items can be removed by the user who has planned
 * them, and by all users who may plan such items: most kinds need no permission (`PERMISSIONS_TO_PLAN`).
 */
export const mayRemove = (item: CalendarItem) => {
  const { type, date, completed, professionalId } = item
  if (type === 'liveSession') return date > new Date() && (!item.payload || mayChangeSession(item))
  if (type === 'programMsg' && completed) return false
  return mayPlan(type) || professionalId === professional.value?._id
}

/**
 * Whether an item can be removed alone. Completed workouts can, because their result can be recorded again. Other
 * completed items can only be removed together with all items of some days (`rangeDelete.ts`).
 */
export const mayRemoveAlone = (item: CalendarItem) =>
  mayRemove(item) && (!item.completed || item.type === 'workout')

const EDITABLE: readonly CalEvent['type'][] = [
  'workout',
  'cardio',
  'videoSession',
  'programMsg',
  'programForm',
]
/** Events can be edited until they are completed. This includes sessions that have begun. */
export const mayEdit = (event: CalEvent) => {
  if (event.completed) return false
  if (event.type === 'liveSession') return mayChangeSession(event)
  return EDITABLE.includes(event.type) && mayPlan(event.type)
}

/** Whether a member or a former member of the user's team has planned the event. Other events cannot be edited. */
export const validateEditCalEvent = ({ professionalId }: Pick<CalEvent, 'professionalId'>) => {
  const currentMembers = [professional.value, business.value, ...(teamCollaborators.value ?? [])]
  const members = [...currentMembers.map(member => member?._id), ...(formerCollaborators.value ?? [])]
  return isRole('professional,collaborator') && members.includes(professionalId)
}

const FIXED: readonly CalendarItem['type'][] = ['archiveClient', 'nextProgramStart']
export const mayMove = (event: CalEvent | CalEventNutrition) => {
  if (FIXED.includes(event.type) || event.completed || !validateEditCalEvent(event)) return false
  return event.type === 'liveSession' ? mayChangeSession(event) : mayPlan(event.type)
}
