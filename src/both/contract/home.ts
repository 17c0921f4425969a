import { z } from 'zod'
import { newCalEvent } from './calEvents'
import { done, idOf, method, publication } from './define'

const userId = idOf('Users').optional()
/** What comes from a moment on, or what was before it: the nearest first. */
const direction = z.union([z.literal(1), z.literal(-1)])
const most = z.int().min(1).max(5000)

export const methods = {
  /** Both follow an activity that a client has noted: the trainers see when there was one last, and which. */
  updateLastCalEventCompleted: method('client', [idOf('Clients')], done),
  registerActivityTaskForClient: method('client', [idOf('Clients'), newCalEvent], done),
}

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
