import { seriesText } from '@/areas/exercises'
import type { SimpleItem, SupersetMember, WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import { Exercises } from '@/collections'
import { selectByLang } from '@/core/helpers/lang'
import type { Pictured } from '@/kit/media'
import { t } from '@/i18n'

/** What every view of a workout tells of an exercise, wherever it stands in the workout. */
export interface ShownExercise {
  id: string
  name: string
  /** "3 series x 10"; a superset says its rounds once, for all. */
  goal: string
  rest: string
  notes?: string
  isRemoved: boolean
  pictured: Pictured
  /** All of them; usually one is enough. */
  pictures: readonly string[]
  /** How many series are planned. */
  series: number
  result?: SimpleItem['result']
}

/** In the reader's language, where the library's exercise is at hand. */
const nameOf = (itemId: string, stored: string) =>
  selectByLang(Exercises.findOne(exerciseOf(itemId))?.name) || stored

const ofItem = (item: SimpleItem): ShownExercise => ({
  id: item.exerciseId,
  name: nameOf(item.exerciseId, item.name_provisional),
  goal: [`${item.sets} ${t('modals.basicvieworkout.SERIES')}`, item.target].filter(Boolean).join(' x '),
  rest: item.rest,
  notes: item.notes,
  isRemoved: !!item.removed,
  pictured: item,
  pictures: item.images_provisional || [],
  series: Number(item.sets) || 0,
  result: item.result,
})

const ofMember = (member: SupersetMember, rounds: string | number): ShownExercise => ({
  id: member.supersetExerciseId,
  name: nameOf(member.supersetExerciseId, member.supersetName_provisional),
  goal: member.supersetTarget,
  rest: member.supersetRest,
  notes: member.supersetNotes,
  isRemoved: !!member.removed,
  pictured: member,
  pictures: member.supersetImages_provisional || [],
  series: Number(rounds) || 0,
  result: member.result,
})

/** An exercise that stands by itself, or those of a superset. */
export const exercisesIn = (item: WorkoutItem): ShownExercise[] => {
  if (item.type === 'simple') return [ofItem(item)]
  return item.type === 'superset' ? item.supersetExercises.map(member => ofMember(member, item.rounds)) : []
}

/** Of those in a workout. */
export const picturesIn = (items: readonly WorkoutItem[]) => [
  ...new Set(items.flatMap(exercisesIn).flatMap(({ pictures }) => pictures)),
]

/** A text for each series, which is empty for one that was not written down. */
export const seriesOf = ({ series, result }: Pick<ShownExercise, 'series' | 'result'>) => {
  const sets = result?.sets ?? []
  const count = sets.length && Math.max(series, sets.length)
  return Array.from({ length: count }, (_, at) => (sets[at] ? seriesText(sets[at]) : ''))
}

export const isSimpleMode = ({ mode }: { mode?: string }) => mode === 'simple'
