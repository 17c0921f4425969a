import { z } from 'zod'
import { BODY_WEIGHT_BOUNDS, GIRTH, isWithin, MEASURE } from '../bounds'
import { BODY_MEASURES, type BodyMeasure } from '../evolution'
import { BODY_WEIGHT } from '../storedWords'
import {
  addedLater,
  done,
  numericText,
  id,
  idOf,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'

/** A recent activity of a client, for the home page of the trainers. */
export const recentTaskShape = z.looseObject({
  _id: idOf('RecentTasks'),
  clientId: id,
  date: moment,
  /** The type of the calendar event, or of a result that was entered without an event. */
  type: z.string(),
  title: z.string(),
  calEventId: id.optional(),
})
export type RecentTask = Shape<typeof recentTaskShape>

const clientId = idOf('Clients')
/** The id of the task on the calendar that the new measurements or photos complete, if any. */
const task = idOf('CalEvents').or(z.literal('')).or(z.literal(false)).nullish()
/** Midnight of the chosen day in UTC. */
const day = moment.optional()
const measured = numericText(MEASURE)
const MOST_METRICS = 200

const centimetres = z
  .union([z.number(), text(20)])
  .refine(isWithin(GIRTH))
  .optional()
const measures = Object.fromEntries(BODY_MEASURES.map(name => [name, centimetres]))
const bodyStats = z.object({
  ...(measures as Record<BodyMeasure, typeof centimetres>),
  metrics: z
    .record(text(64), measured)
    .refine(values => Object.keys(values).length <= MOST_METRICS)
    .refine(values => isWithin(BODY_WEIGHT_BOUNDS)(values[BODY_WEIGHT])),
})

const photo = idOf('Images').nullish()
const metricId = text(64)

export const methods = {
  /** Stores body measurements of a client. */
  newBodyStats: method('signedIn', [clientId, task, bodyStats, day], done),
  /** Stores progress photos of a client. The three photos show the front, the side and the back. */
  newPhotosForClient: method('signedIn', [clientId, photo, photo, photo, task, day], done),
  /** Deletes body measurements. The second argument is their `date`, which identifies them. */
  removeCheckForClient: method('signedIn', [clientId, moment], done),
  /** Deletes progress photos. The second argument is their `date`, which identifies them. */
  removePhotosForClient: method('signedIn', [clientId, moment], done),

  newMetricForClient: method(
    'team',
    [clientId, z.object({ name: text(100).min(1), goal: measured, unit: text(20), current: measured })],
    done,
  ),
  /** The last argument is the goal before the edit. */
  updateMetricGoal: method(
    'team',
    [clientId, measured, z.object({ id: metricId }), addedLater(text(20))],
    done,
  ),
  removeMetricForClient: method('team', [clientId, metricId], done),
  /** Changes the text of the client's goal. The last argument is the text before the edit. */
  updateGoal: method('team', [clientId, text(), addedLater(text())], done),
}

export const publications = {
  /** The signed-in client's own document. */
  clientProfileByUserIdEvolution: publication('signedIn', [idOf('Users').optional()], ['Clients']),
  clientBodyPhotos: publication('signedIn', [clientId], ['Images']),
  /** One of the caller's own progress photos. */
  evolutionImageById: publication('client', [idOf('Images')], ['Images']),
}
