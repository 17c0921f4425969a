/**
 * Reads measures from the progress records of a client. A record (`Check`) has the values of one day: the metrics that
 * the trainer has chosen, and the measurements of the body.
 */
import { BODY_WEIGHT_BOUNDS, MEASURE, type Bounds } from '@/both/bounds'
import type { Check, Metric } from '@/both/contract/evolution'
import { BODY_MEASURES, isMeasured, newestFirst, type BodyMeasure } from '@/both/evolution'
import { storedNumber } from '@/both/storedNumber'
import { BODY_WEIGHT } from '@/both/storedWords'
import { storedDay } from '@/core/helpers/days'
import { translateStoredWord } from '@/core/helpers/lang'
import { business } from '@/core/whoAmI'
import { t, type KeyAfter } from '@/i18n'
import type { ChartPoint } from '@/kit/chart'

/** The permitted values of a metric that the trainer has chosen. */
export const boundsOf = (metricId: string): Bounds =>
  metricId === BODY_WEIGHT ? BODY_WEIGHT_BOUNDS : MEASURE

/**
 * A value that can be shown over time: a metric that the trainer has defined, or a body measurement such as the waist.
 */
export interface Measure {
  id: string
  name: string
  unit: string
  current?: string | number
  goal?: string | number
}

/** The text key of each body measurement, in the order on the screen. */
const NAMES = {
  neck: 'NECK',
  shoulders: 'SHOULDERS',
  chest: 'CHEST',
  leftBiceps: 'LEFTBICEPS',
  rightBiceps: 'RIGHTBICEPS',
  leftForearm: 'FOREARMLEFT',
  rightForearm: 'FOREARMRIGHT',
  waist: 'WAIST',
  hips: 'HIPS',
  leftThigh: 'LEFTHIGH',
  rightThigh: 'RIGHTHIGH',
  leftCalf: 'LEFTCALF',
  rightCalf: 'RIGHTCALF',
} satisfies Record<BodyMeasure, KeyAfter<'clients.clientside.evolution'>>

export const bodyMeasures = (): Measure[] =>
  Object.entries(NAMES).map(([id, name]) => ({
    id,
    name: t(`clients.clientside.evolution.${name}`),
    unit: 'cm',
  }))

export const measureOf = ({ id, name, unit = '', current, goal }: Metric): Measure => ({
  id,
  name: translateStoredWord(name),
  unit: translateStoredWord(unit),
  current,
  goal,
})

/** Whether the trainer's clients record body measurements, such as the waist. Default: true. */
export const recordsBodyMeasures = () => {
  const setting: unknown = business.value?.preferences?.signUpQuestions?.askMetricsDefault
  return setting === undefined || setting === null || [true, 1, '1', 'true'].includes(setting as never)
}

const isBodyMeasure = (id: string): id is BodyMeasure => (BODY_MEASURES as readonly string[]).includes(id)

export const valueIn = (check: Check, id: string) => (isBodyMeasure(id) ? check[id] : check.metrics?.[id])

export const numberFrom = (value?: string | number) => storedNumber(value) ?? NaN

/** Returns the difference between the current value and the goal, with a sign: "+5" if the value has to rise by 5. */
export const gap = (current: number, goal: number) => {
  const difference = Math.round((goal - current) * 100) / 100
  return difference >= 0 ? `+${difference}` : difference
}

/** Returns the points of the chart for a measure, the oldest first. */
export const pointsOf = (checks: readonly Check[], id: string): ChartPoint[] =>
  newestFirst(checks)
    .reverse()
    .flatMap(check => {
      const [value, day] = [numberFrom(valueIn(check, id)), storedDay(check.date)]
      return day && Number.isFinite(value) ? [{ day, value }] : []
    })

/** Returns the first recorded value. Without records, returns the starting value that was stored with the metric. */
export const firstValueOf = (checks: readonly Check[], { id, data }: Pick<Metric, 'id' | 'data'>) =>
  newestFirst(checks)
    .map(check => valueIn(check, id))
    .findLast(isMeasured) ?? data?.[0]?.y
