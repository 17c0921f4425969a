/** Edits and moves items of a client's calendar. `../rights.ts` decides whether the user may do so. */
import { moveSession } from '@/areas/agenda'
import type { CalEvent } from '@/both/contract/calEvents'
import type { CalEventNutrition } from '@/both/contract/nutritionEvents'
import { copy } from '@/both/frozen'
import { callQuietly } from '@/core/connection'
import { atNoon, dayOf, plannedDay, today, type Day } from '@/core/helpers/days'
import type { ItemType } from '@/areas/tasks'

const withChanges = (event: CalEvent, changes: Partial<CalEvent>) => {
  const edited = Object.assign(copy(event) as CalEvent, changes)
  for (const [field, value] of Object.entries(changes)) {
    if (value === undefined) delete (edited as Record<string, unknown>)[field]
  }
  return edited
}
/** Sends the event twice: with the changes, and as it was before. The server changes only the fields that differ. */
export const changeEvent = (event: CalEvent, changes: Partial<CalEvent>, before: Partial<CalEvent> = {}) =>
  callQuietly('updateEventToClient', withChanges(event, changes), event._id, withChanges(event, before))

const TYPES_WITH_TIME: readonly string[] = ['liveSession', 'programMsg', 'programForm']

/**
 * Returns the new date for an item that is moved to `day`. Sessions, messages and forms keep their time. Other items
 * are set to noon.
 */
export const dateOn = (day: Day, { type, date }: { type: ItemType; date: Date }) => {
  const moved = atNoon(day)
  if (TYPES_WITH_TIME.includes(type)) moved.setHours(date.getHours(), date.getMinutes())
  return moved
}

/** Whether a message or form would be sent in the past. Forms are compared by day, without the time. */
export const isSentInPast = ({ type }: { type: ItemType }, date: Date) =>
  (type === 'programMsg' && date < new Date()) || (type === 'programForm' && dayOf(date) < today())

/** Moves an item to another day. `startValues` contains the date of the item when the form was opened. */
export const moveEvent = async (
  event: CalEvent | CalEventNutrition,
  day: Day,
  startValues: { day?: Day; date: Date },
) => {
  if (day === plannedDay(event)) return
  const date = dateOn(day, event)
  const start = { day: event.day && startValues.day, date: startValues.date }
  if (event.type === 'nutritionPlan') {
    return callQuietly('updateEventNutriToClient', { _id: event._id, day, date }, event._id, start)
  }
  const sessionId = event.type === 'liveSession' && event.payload?._id
  await (sessionId
    ? moveSession(sessionId, date, startValues.date)
    : changeEvent(event, event.day ? { day, date } : { date }, start))
}
