import type { SupersetMember, WorkoutItem } from '@/both/contract/workouts'
import { plannedSeries } from '@/both/workoutResults'

/** The items of a workout, with what was done of each. */
export type Recording = readonly WorkoutItem[]
export type Measure = 'reps' | 'weight'
/** A series by its place: the item, of a superset also the member, and the series itself, all from 0. */
export interface SeriesPlace {
  readonly item: number
  readonly member?: number
  readonly set: number
}

type Result = NonNullable<SupersetMember['result']>
const replace = <T>(list: readonly T[], at: number, change: (member: T) => T) =>
  list.map((member, index) => (index === at ? change(member) : member))

/** Writes one number down, with a place for every planned series. */
export const recordValue = (
  recording: Recording,
  { item: at, member: memberAt = 0, set }: SeriesPlace,
  measure: Measure,
  value: string,
): Recording => {
  const change = <T extends { result?: Result }>(holder: T, planned: number | string): T => {
    const noted = holder.result?.sets ?? []
    const count = Math.max(plannedSeries(planned), noted.length)
    const series = Array.from({ length: count }, (_, at) => noted[at] ?? {})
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

/** A simple workout asks for nothing: to finish it is to have done it all. */
export const completeAll = (recording: Recording): Recording =>
  recording.map(item => ({ ...item, status: 'completed' }))

type Typed = string | number | undefined
/** A stored time as its fields show it. */
export const typedTime = ({
  hours = '',
  minutes = '',
  seconds = '',
}: Partial<Record<string, Typed>> = {}) => ({
  hours: String(hours),
  minutes: String(minutes),
  seconds: String(seconds),
})

/** As the finish form shows it; whole seconds. */
export const timeBetween = (start: Date, end: Date) => {
  const seconds = Math.max(0, Math.trunc((end.getTime() - start.getTime()) / 1000))
  return {
    hours: String(Math.trunc(seconds / 3600)),
    minutes: String(Math.trunc(seconds / 60) % 60),
    seconds: String(seconds % 60),
  }
}
