import { z } from 'zod'
import { idOf, publication } from './define'

const userId = idOf('Users').optional()
/** What comes from a moment on, or what was before it: the nearest first. */
const direction = z.union([z.literal(1), z.literal(-1)])
const most = z.int().min(1).max(5000)

export const publications = {
  /** What the signed-in client has to do, and has done; without what only the team goes by. */
  calEvents: publication('client', [userId, direction, z.date(), most], ['CalEvents']),
  calEventsNutritionClient: publication(
    'client',
    [userId, direction, z.date(), most],
    ['CalEventsNutrition'],
  ),
  /** The meals of a month; the client's own id may be left empty. */
  calEventsNutritionScheduleClient: publication(
    'client',
    [idOf('Clients').or(z.literal('')).optional(), z.date(), z.date()],
    ['CalEventsNutrition'],
  ),
  /** Of the trainers' agendas, for the signed-in client. */
  clientReminders: publication('client', [z.date(), most], ['Reminders']),
  /** How much the client has done so far. */
  calEventsCompleted: publication('client', [userId], [], ['completed']),
}
