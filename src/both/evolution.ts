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

/** What only tells the records of one day apart says nothing of their order. */
const withoutKey = (date: Date) => new Date(date).setUTCMilliseconds(0)

/** Those of one day keep their order. */
export const newestFirst = <D extends Dated>(records: readonly D[]) =>
  [...records].sort((a, b) => withoutKey(b.date) - withoutKey(a.date))

/**
 * The day, with the milliseconds of the clock: they tell the records of one day apart, as the date is a record's key.
 * Where they are taken, the next free one serves.
 */
export function keyDate(day: Date, now: Date, records: readonly Dated[]) {
  const start = withoutKey(day)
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
  return !newest || day.getTime() >= withoutKey(newest.date)
}

/** What was measured of a metric last. */
export const latestValue = (metricId: string, checks: readonly Measured[]) =>
  newestFirst(checks)
    .map(({ metrics }) => metrics?.[metricId])
    .find(isMeasured)
