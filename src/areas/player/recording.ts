import type { SupersetMember, WorkoutItem } from '@/both/contract/workouts'

/** A workout while it is being recorded: its items, with what was done of each. */
export type Recording = readonly WorkoutItem[]
export type Measure = 'reps' | 'weight'
/** A series by its place: the item, of a superset also the member, and the series itself, all from 0. */
export interface SeriesPlace {
  readonly item: number
  readonly member?: number
  readonly set: number
}

type Status = 'pending' | 'completed' | 'missed' | undefined
type Result = NonNullable<SupersetMember['result']>
const replace = <T>(list: readonly T[], at: number, change: (member: T) => T) =>
  list.map((member, index) => (index === at ? change(member) : member))

/** A place for every planned series, also for those that nothing was typed for yet. */
const seriesOf = (result: Result | undefined, planned: number) =>
  Array.from({ length: Math.max(planned, result?.sets.length ?? 0) }, (_, at) => ({
    reps: '',
    weight: '',
    ...result?.sets[at],
  }))

/** Done, unless somebody has said otherwise: the repetitions of every series are written down. */
const statusOf = (status: Status, results: readonly (Result | undefined)[], planned: number) => {
  const isDone = planned > 0 && results.every(result => seriesOf(result, planned).every(({ reps }) => reps))
  return isDone && status !== 'missed' ? 'completed' : status
}

export const plannedSeries = (count: number | string) => Math.min(Math.trunc(Number(count)) || 0, 100)

/** Writes one number down. What has not changed stays the very same object, so that only its row is redrawn. */
export const recordValue = (
  recording: Recording,
  { item: at, member: memberAt = 0, set }: SeriesPlace,
  measure: Measure,
  value: string,
): Recording => {
  const change = <T extends { result?: Result }>(holder: T, planned: number): T => {
    const sets = replace(seriesOf(holder.result, planned), set, series => ({ ...series, [measure]: value }))
    return { ...holder, result: { ...holder.result, sets } }
  }
  return replace(recording, at, item => {
    if (item.type === 'simple') {
      const planned = plannedSeries(item.sets)
      const changed = change(item, planned)
      return { ...changed, status: statusOf(item.status, [changed.result], planned) }
    }
    if (item.type !== 'superset') return item
    const planned = plannedSeries(item.rounds)
    const members = replace(item.supersetExercises, memberAt, member => change(member, planned))
    const results = members.map(({ result }) => result)
    return { ...item, supersetExercises: members, status: statusOf(item.status, results, planned) }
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
