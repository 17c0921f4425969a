import { z } from 'zod'
import { added, day, idOf, moment, publication } from './define'
import { LONGEST_LIST } from './lists'

const userId = idOf('Users').optional()
/** What comes from a moment on, or what was before it: the nearest first. */
const direction = added(z.union([z.literal(1), z.literal(-1)]), 1)
const most = added(z.int().min(1).max(5000), LONGEST_LIST)
/** That begins at the moment, where the reader is. */
const today = day.optional()

export const publications = {
  /** What the signed-in client has to do, and has done; without what only the team goes by. */
  calEvents: publication('client', [userId, direction, added(moment), most, today], ['CalEvents']),
  calEventsNutritionClient: publication(
    'client',
    [userId, direction, added(moment), most, today],
    ['CalEventsNutrition'],
  ),
  /** The meals of a month; the client's own id may be left empty. */
  calEventsNutritionScheduleClient: publication(
    'client',
    [idOf('Clients').or(z.literal('')).optional(), added(moment), added(moment)],
    ['CalEventsNutrition'],
  ),
  /** For older pages, the meals of the day that the moment names in Greenwich. */
  calEventsNutritionClientCalendar: publication('client', [userId, moment], ['CalEventsNutrition']),
  /** Of the trainers' agendas, for the signed-in client. */
  clientReminders: publication('client', [moment, most, today], ['Reminders']),
  /** How much the client has done so far. */
  calEventsCompleted: publication('client', [userId], [], ['completed']),
}
