import { CalEvents, CalEventsNutrition, Forms } from '@/collections'
import type { CalEvent } from '@/both/contract/calEvents'
import { plannedAt, plannedDay, type Day } from '@/core/helpers/days'
import type { CalendarItem } from './entries'

const NOT_REMOVED = { removed: { $ne: true } } as const
const byDate = (one: CalendarItem, other: CalendarItem) =>
  plannedAt(one).getTime() - plannedAt(other).getTime() || one.date.getTime() - other.date.getTime()

/** Adds the name of the form to the item, because all forms have the same title on the calendar. */
const withFormName = (event: CalEvent): CalendarItem =>
  event.formId ? { ...event, msgText: Forms.findOne(event.formId)?.name } : event

/**
 * Returns the loaded items of a client's calendar: first the tasks, then the nutrition plans, each with the newest
 * first.
 */
export const calendarItems = (clientId: string): CalendarItem[] => {
  const query = { clientId, ...NOT_REMOVED }
  const newest = { sort: { createdAt: -1 as const } }
  return [...CalEvents.find(query, newest).map(withFormName), ...CalEventsNutrition.find(query, newest)]
}

/** Returns the items of one day in the time zone of the user, sorted by time. */
export const dayItems = (clientId: string, day: Day) =>
  calendarItems(clientId)
    .filter(item => plannedDay(item) === day)
    .sort(byDate)
