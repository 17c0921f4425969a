/** Measured in centimetres, in the order in which a record holds them. */
export const BODY_MEASURES = [
  'chest',
  'neck',
  'shoulders',
  'leftBiceps',
  'rightBiceps',
  'leftForearm',
  'rightForearm',
  'waist',
  'hips',
  'leftThigh',
  'rightThigh',
  'leftCalf',
  'rightCalf',
] as const
export type BodyMeasure = (typeof BODY_MEASURES)[number]

interface Dated {
  readonly date: Date
}
interface Measured extends Dated {
  readonly metrics?: { readonly [metric: string]: unknown }
}

/** A nought has been measured, an empty text has not. */
export const isMeasured = (value: unknown) => value !== undefined && value !== null && value !== ''

/** Those of one date keep their order. */
export const newestFirst = <D extends Dated>(records: readonly D[]) =>
  [...records].sort((a, b) => b.date.getTime() - a.date.getTime())

/**
 * The day, with the milliseconds of the clock: they tell the records of one day apart, as the date is a record's key.
 * Where they are taken, the next free one serves.
 */
export function keyDate(day: Date, now: Date, records: readonly Dated[]) {
  const start = new Date(day).setUTCMilliseconds(0)
  const taken = new Set(records.map(({ date }) => date.getTime()))
  const first = now.getMilliseconds()
  for (let step = 0; step < 1000; step++) {
    const time = start + ((first + step) % 1000)
    if (!taken.has(time)) return new Date(time)
  }
  return new Date(start + first)
}

/** Whether what was measured on this day is the client's present state. */
export function isLatest(day: Date, checks: readonly Dated[]) {
  const [newest] = newestFirst(checks)
  return !newest || day.getTime() >= new Date(newest.date).setUTCMilliseconds(0)
}

/** What was measured of a metric last. */
export const latestValue = (metricId: string, checks: readonly Measured[]) =>
  newestFirst(checks)
    .map(({ metrics }) => metrics?.[metricId])
    .find(isMeasured)
