import type { SupersetMember, WorkoutItem } from '@/both/contract/workouts'
import { plannedSeries } from '@/both/workoutResults'

/** The items of a workout with their results. */
export type Recording = readonly WorkoutItem[]
export type Measure = 'reps' | 'weight'
/**
 * The position of a series: the indexes of the item, of the exercise in a superset (`member`), and of the series
 * (`set`).
 */
export interface SeriesPlace {
  readonly item: number
  readonly member?: number
  readonly set: number
}

type Result = NonNullable<SupersetMember['result']>
const replace = <T>(list: readonly T[], at: number, change: (member: T) => T) =>
  list.map((member, index) => (index === at ? change(member) : member))

/** Returns a copy of the recording with one number changed. Adds entries for planned series that have no values yet. */
export const recordValue = (
  recording: Recording,
  { item: at, member: memberAt = 0, set }: SeriesPlace,
  measure: Measure,
  value: string,
): Recording => {
  const change = <T extends { result?: Result }>(holder: T, planned: number | string): T => {
    const recordedSets = holder.result?.sets ?? []
    const count = Math.max(plannedSeries(planned), recordedSets.length)
    const series = Array.from({ length: count }, (_, at) => recordedSets[at] ?? {})
    return { ...holder, result: { sets: replace(series, set, one => ({ ...one, [measure]: value })) } }
  }
  return replace(recording, at, item => {
    if (item.type === 'simple') return change(item, item.sets)
    if (item.type !== 'superset') return item
    const members = replace(item.supersetExercises, memberAt, member => change(member, item.rounds))
    return { ...item, supersetExercises: members }
  })
}

export const recordStatus = (recording: Recording, at: number, status: 'completed' | 'missed'): Recording =>
  replace(recording, at, item => ({ ...item, status }))

/** Marks all items as done. Used at the end of simple workouts, which have no values to record. */
export const completeAll = (recording: Recording): Recording =>
  recording.map(item => ({ ...item, status: 'completed' }))

type Typed = string | number | undefined
/** Converts a stored time to texts for the fields in `DurationField.vue`. */
export const toTimeTexts = ({
  hours = '',
  minutes = '',
  seconds = '',
}: Partial<Record<string, Typed>> = {}) => ({
  hours: String(hours),
  minutes: String(minutes),
  seconds: String(seconds),
})

/** Returns the time between two dates in whole seconds, as texts for the fields in `DurationField.vue`. */
export const timeBetween = (start: Date, end: Date) => {
  const seconds = Math.max(0, Math.trunc((end.getTime() - start.getTime()) / 1000))
  return {
    hours: String(Math.trunc(seconds / 3600)),
    minutes: String(Math.trunc(seconds / 60) % 60),
    seconds: String(seconds % 60),
  }
}
