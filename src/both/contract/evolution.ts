import { z } from 'zod'
import { BODY_MEASURES, type BodyMeasure } from '../evolution'
import { moment, type Shape } from './define'

/** Stored as it was typed. */
const typed = z.union([z.string(), z.number()])

export const metricShape = z.looseObject({
  id: z.string(),
  name: z.string().optional(),
  unit: z.string().optional(),
  current: typed.optional(),
  goal: typed.optional(),
  /** Where the client has started: one point. */
  data: z.array(z.looseObject({ t: moment, y: typed.optional() })).optional(),
  updatedAt: moment.optional(),
})
export type Metric = Shape<typeof metricShape>

const measures = Object.fromEntries(BODY_MEASURES.map(name => [name, typed.optional()]))

export const checkShape = z.looseObject({
  ...(measures as Record<BodyMeasure, z.ZodOptional<typeof typed>>),
  /** What was measured, by the id of the metric. */
  metrics: z.record(z.string(), typed.optional()).optional(),
  /** The midnight of its day in Greenwich, but for the milliseconds, which make it the record's key. */
  date: moment,
})
export type Check = Shape<typeof checkShape>

const picture = z.string().nullable().optional()
export const photoSetShape = z.looseObject({
  front: picture,
  side: picture,
  back: picture,
  /** As of a check. */
  date: moment,
})
export type PhotoSet = Shape<typeof photoSetShape>

export const evolutionShape = z.looseObject({
  /** Centimetres, as typed. */
  height: typed.optional(),
  goalText: z.string().optional(),
  /** The body weight comes first. */
  metrics: z.array(metricShape).optional(),
  /** Newest first, as are the photos. */
  checks: z.array(checkShape).optional(),
  photos: z.array(photoSetShape).optional(),
})
export type Evolution = Shape<typeof evolutionShape>
