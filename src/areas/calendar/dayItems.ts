import { CalEvents, CalEventsNutrition, Forms } from '@/collections'
import type { CalEvent } from '@/both/contract/calEvents'
import { plannedAt, plannedDay, type Day } from '@/core/helpers/days'
import { inPlannedOrder } from '@/core/helpers/plannedOrder'
import type { CalendarItem } from './entries'

const NOT_REMOVED = { removed: { $ne: true } } as const

/** Adds the name of the form to the item, because all forms have the same title on the calendar. */
const withFormName = (event: CalEvent): CalendarItem =>
  event.formId ? { ...event, msgText: Forms.findOne(event.formId)?.name } : event

/** Returns the loaded items of a client's calendar in planned order: first the tasks, then the nutrition plans. */
export const calendarItems = (clientId: string): CalendarItem[] => {
  const query = { clientId, ...NOT_REMOVED }
  return [
    ...inPlannedOrder(CalEvents.find(query)).map(withFormName),
    ...inPlannedOrder(CalEventsNutrition.find(query)),
  ]
}

/** Returns the items of one day in the time zone of the user, sorted by time. */
export const dayItems = (clientId: string, day: Day) =>
  calendarItems(clientId)
    .filter(item => plannedDay(item) === day)
    .sort((one, other) => +plannedAt(one) - +plannedAt(other))
