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
    if (item.type === 'simple') return change(item, plannedSeries(item.sets))
    if (item.type !== 'superset') return item
    const { supersetExercises, rounds } = item
    const members = replace(supersetExercises, memberAt, member => change(member, plannedSeries(rounds)))
    return { ...item, supersetExercises: members }
  })
}

export const recordStatus = (recording: Recording, at: number, status: 'completed' | 'missed'): Recording =>
  replace(recording, at, item => ({ ...item, status }))

/** A simple workout asks for nothing: to finish it is to have done it all. */
export const completeAll = (recording: Recording): Recording =>
  recording.map(item => ({ ...item, status: 'completed' }))

/** What of a typed text is a number: a comma is its decimal point. */
export const typedNumber = (text: string) =>
  (/^-?\d*\.?\d*/.exec(text.trim().replace(',', '.'))?.[0] ?? '').slice(0, 10)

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
