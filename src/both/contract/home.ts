import { z } from 'zod'
import { day, idOf, moment, publication } from './define'

const userId = idOf('Users').optional()
/** What comes from a moment on, or what was before it: the nearest first. */
const direction = z.union([z.literal(1), z.literal(-1)])
const most = z.int().min(1).max(5000)
/** That begins at the moment, where the reader is. */
const today = day.optional()

export const publications = {
  /** What the signed-in client has to do, and has done; without what only the team goes by. */
  calEvents: publication('client', [userId, direction, moment, most, today], ['CalEvents']),
  calEventsNutritionClient: publication(
    'client',
    [userId, direction, moment, most, today],
    ['CalEventsNutrition'],
  ),
  /** The meals of a month; the client's own id may be left empty. */
  calEventsNutritionScheduleClient: publication(
    'client',
    [idOf('Clients').or(z.literal('')).optional(), moment, moment],
    ['CalEventsNutrition'],
  ),
  /** Of the trainers' agendas, for the signed-in client. */
  clientReminders: publication('client', [moment, most, today], ['Reminders']),
  /** How much the client has done so far. */
  calEventsCompleted: publication('client', [userId], [], ['completed']),
}
