import { z } from 'zod'
import { addedLater, day, done, idOf, method, moment, publication } from './define'
import { LONGEST_LIST } from './lists'

const userId = idOf('Users').optional()
/** 1: the next items from today on. -1: the last items before today. */
const direction = addedLater(z.union([z.literal(1), z.literal(-1)]), 1)
const most = addedLater(z.int().min(1).max(5000), LONGEST_LIST)
/** Today in the user's time zone. */
const today = day.optional()

export const methods = {
  /** Removes the mark for new tasks from the menu entry of the signed-in client's calendar. */
  clearTaskMark: method('client', [], done),
}

export const publications = {
  /** The tasks of the signed-in client, except those that only the team sees. */
  calEvents: publication('client', [userId, direction, addedLater(moment), most, today], ['CalEvents']),
  calEventsNutritionClient: publication(
    'client',
    [userId, direction, addedLater(moment), most, today],
    ['CalEventsNutrition'],
  ),
  /** The client's planned nutrition plans between two moments. The client can leave the id empty. */
  calEventsNutritionScheduleClient: publication(
    'client',
    [idOf('Clients').or(z.literal('')).optional(), addedLater(moment), addedLater(moment)],
    ['CalEventsNutrition'],
  ),
  /** Only for pages of older versions: the nutrition plans of one day. The argument is a moment on this day in UTC. */
  calEventsNutritionClientCalendar: publication('client', [userId, moment], ['CalEventsNutrition']),
  /** The reminders for the signed-in client on the trainers' agendas. */
  clientReminders: publication('client', [moment, most, today], ['Reminders']),
  /** How many tasks the client has completed so far. */
  calEventsCompleted: publication('client', [userId], [], ['completed']),
}
