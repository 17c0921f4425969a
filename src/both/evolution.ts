/** Body measures in cm, in the order in which they are stored. */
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

/** 0 is a measured value, an empty text is not. */
export const isMeasured = (value: unknown) => value !== undefined && value !== null && value !== ''

/**
 * Returns the time without its milliseconds. The milliseconds only distinguish records of the same day: see `keyDate`.
 */
const withoutMilliseconds = (date: Date) => new Date(date).setUTCMilliseconds(0)

/** Sorts records by their day, the newest first. Records of the same day keep their order. */
export const newestFirst = <D extends Dated>(records: readonly D[]) =>
  [...records].sort((a, b) => withoutMilliseconds(b.date) - withoutMilliseconds(a.date))

/**
 * Returns a unique date for a new record on this day, because records are identified by their date. Records of the same
 * day get different milliseconds.
 */
export function keyDate(day: Date, now: Date, records: readonly Dated[]) {
  const start = withoutMilliseconds(day)
  const taken = new Set(records.map(({ date }) => date.getTime()))
  const first = now.getMilliseconds()
  for (let step = 0; step < 1000; step++) {
    const time = start + ((first + step) % 1000)
    if (!taken.has(time)) return new Date(time)
  }
  return new Date(start + first)
}

/** Whether all records are from this day or earlier days. */
export function isLatest(day: Date, checks: readonly Dated[]) {
  const [newest] = newestFirst(checks)
  return !newest || day.getTime() >= withoutMilliseconds(newest.date)
}

/** Returns the newest value of a metric from the records of measurements. */
export const latestValue = (metricId: string, checks: readonly Measured[]) =>
  newestFirst(checks)
    .map(({ metrics }) => metrics?.[metricId])
    .find(isMeasured)
