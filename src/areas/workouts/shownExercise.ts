import { formatSetResult } from '@/areas/exercises'
import type { SimpleItem, SupersetMember, WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import { Exercises } from '@/collections'
import { selectByLang } from '@/core/helpers/lang'
import type { Pictured } from '@/kit/media'
import { t } from '@/i18n'

/**
 * An exercise in the format that the views of a workout need. Workouts store exercises of supersets in another format
 * than single exercises. Both formats are converted to this format.
 */
export interface ShownExercise {
  id: string
  name: string
  /** Such as "3 series x 10". For an exercise in a superset, only "10", because the superset has a number of rounds. */
  goal: string
  rest: string
  notes?: string
  isRemoved: boolean
  pictured: Pictured
  /** The ids of all uploaded pictures. Most views show only one picture (`pictured`). */
  pictures: readonly string[]
  /** The number of planned series. */
  series: number
  result?: SimpleItem['result']
}

/**
 * Returns the name of an exercise from the library, in the user's language. If the exercise is not loaded, returns
 * `stored`, the name in the workout.
 */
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

/** Returns the exercise of an item, or all exercises of a superset. Returns an empty list for rests and headings. */
export const exercisesIn = (item: WorkoutItem): ShownExercise[] => {
  if (item.type === 'simple') return [ofItem(item)]
  return item.type === 'superset' ? item.supersetExercises.map(member => ofMember(member, item.rounds)) : []
}

/** Returns the ids of all pictures in a workout. */
export const picturesIn = (items: readonly WorkoutItem[]) => [
  ...new Set(items.flatMap(exercisesIn).flatMap(({ pictures }) => pictures)),
]

/** Returns the result of each series as a text, empty if the series was not recorded. */
export const seriesOf = ({ series, result }: Pick<ShownExercise, 'series' | 'result'>) => {
  const sets = result?.sets ?? []
  const count = sets.length && Math.max(series, sets.length)
  return Array.from({ length: count }, (_, at) => (sets[at] ? formatSetResult(sets[at]) : ''))
}

export const isSimpleMode = ({ mode }: { mode?: string }) => mode === 'simple'
