import { seriesText } from '@/areas/exercises'
import type { SimpleItem, SupersetMember, WorkoutItem } from '@/both/contract/workouts'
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
  result?: SimpleItem['result']
}

const ofItem = (item: SimpleItem): ShownExercise => ({
  id: item.exerciseId,
  name: item.name_provisional,
  goal: [`${item.sets} ${t('modals.basicvieworkout.SERIES')}`, item.target].filter(Boolean).join(' x '),
  rest: item.rest,
  notes: item.notes,
  isRemoved: !!item.removed,
  pictured: item,
  pictures: item.images_provisional || [],
  result: item.result,
})

const ofMember = (member: SupersetMember): ShownExercise => ({
  id: member.supersetExerciseId,
  name: member.supersetName_provisional,
  goal: member.supersetTarget,
  rest: member.supersetRest,
  notes: member.supersetNotes,
  isRemoved: !!member.removed,
  pictured: member,
  pictures: member.supersetImages_provisional || [],
  result: member.result,
})

/** An exercise that stands by itself, or those of a superset. */
export const exercisesIn = (item: WorkoutItem): ShownExercise[] => {
  if (item.type === 'simple') return [ofItem(item)]
  return item.type === 'superset' ? item.supersetExercises.map(ofMember) : []
}

/** A text for each series, which is empty for one that was not written down. */
export const seriesOf = ({ result }: Pick<ShownExercise, 'result'>) => (result?.sets ?? []).map(seriesText)

export const isSimpleMode = ({ mode }: { mode?: string }) => mode === 'simple'
