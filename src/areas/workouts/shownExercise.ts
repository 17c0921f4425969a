import { seriesText } from '@/areas/exercises'
import type { SimpleItem, SupersetMember, WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import { Exercises } from '@/collections'
import { selectByLang } from '@/core/helpers/lang'
import type { Pictured } from '@/kit/media'
import { t } from '@/i18n'

/**
 * The data of an exercise that the views of a workout show. It is the same for exercises on their own and in supersets.
 */
export interface ShownExercise {
  id: string
  name: string
  /** "3 series x 10". In a superset only the target, because the rounds are shown once for all members. */
  goal: string
  rest: string
  notes?: string
  isRemoved: boolean
  pictured: Pictured
  /** The ids of all uploaded pictures. Most views show only the one from `pictured`. */
  pictures: readonly string[]
  /** The number of planned series. */
  series: number
  result?: SimpleItem['result']
}

/**
 * Returns the current name from the library in the user's language, or the name in the workout if the exercise is not
 * loaded.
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

/** Returns the exercise of the item, or all exercises of a superset. */
export const exercisesIn = (item: WorkoutItem): ShownExercise[] => {
  if (item.type === 'simple') return [ofItem(item)]
  return item.type === 'superset' ? item.supersetExercises.map(member => ofMember(member, item.rounds)) : []
}

/** Returns the ids of all pictures in a workout. */
export const picturesIn = (items: readonly WorkoutItem[]) => [
  ...new Set(items.flatMap(exercisesIn).flatMap(({ pictures }) => pictures)),
]

/** Returns a text for each series. The text is empty if the series was not recorded. */
export const seriesOf = ({ series, result }: Pick<ShownExercise, 'series' | 'result'>) => {
  const sets = result?.sets ?? []
  const count = sets.length && Math.max(series, sets.length)
  return Array.from({ length: count }, (_, at) => (sets[at] ? seriesText(sets[at]) : ''))
}

export const isSimpleMode = ({ mode }: { mode?: string }) => mode === 'simple'
