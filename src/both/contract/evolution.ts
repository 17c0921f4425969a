import { z } from 'zod'
import { BODY_MEASURES, type BodyMeasure } from '../evolution'
import { moment, type Shape } from './define'

/** A number as the user typed it. */
const typed = z.union([z.string(), z.number()])

export const metricShape = z.looseObject({
  id: z.string(),
  name: z.string().optional(),
  unit: z.string().optional(),
  current: typed.optional(),
  goal: typed.optional(),
  /** The first measurement, in a list with a single entry. */
  data: z.array(z.looseObject({ t: moment, y: typed.optional() })).optional(),
  updatedAt: moment.optional(),
})
export type Metric = Shape<typeof metricShape>

const measures = Object.fromEntries(BODY_MEASURES.map(name => [name, typed.optional()]))

/** The body measurements of one day. */
export const checkShape = z.looseObject({
  ...(measures as Record<BodyMeasure, z.ZodOptional<typeof typed>>),
  /** The measured values, by the id of the metric. */
  metrics: z.record(z.string(), typed.optional()).optional(),
  /**
   * Midnight of the measured day, in UTC, plus up to 999 milliseconds. The milliseconds make the date unique, because
   * it identifies the record: see `keyDate`.
   */
  date: moment,
})
export type Check = Shape<typeof checkShape>

const picture = z.string().nullable().optional()
export const photoSetShape = z.looseObject({
  front: picture,
  side: picture,
  back: picture,
  /** Midnight of the day in UTC, plus some milliseconds that make the date unique: see `keyDate`. */
  date: moment,
})
export type PhotoSet = Shape<typeof photoSetShape>

export const evolutionShape = z.looseObject({
  /** In centimeters, as typed. */
  height: typed.optional(),
  goalText: z.string().optional(),
  /** The body weight comes first. */
  metrics: z.array(metricShape).optional(),
  /** Newest first. */
  checks: z.array(checkShape).optional(),
  /** Newest first. */
  photos: z.array(photoSetShape).optional(),
})
export type Evolution = Shape<typeof evolutionShape>
