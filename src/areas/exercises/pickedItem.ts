import type { Exercise } from '@/both/contract/exercises'
import type { SimpleItem, WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import { selectByLang } from '@/core/helpers/lang'

/** The exercise's own id for its first place in a workout, then one with the next free number. */
const freeId = (exerciseId: string, items: readonly WorkoutItem[]) => {
  const taken = items.flatMap(item => (item.type === 'simple' ? item.exerciseId : []))
  let copies = taken.filter(id => exerciseOf(id) === exerciseId).length
  const idOf = () => (copies ? `${exerciseId}_${copies}` : exerciseId)
  while (taken.includes(idOf())) copies++
  return idOf()
}

/** What a workout holds of an exercise that is added to its items. */
export const itemOfExercise = (exercise: Exercise, items: readonly WorkoutItem[]): SimpleItem => {
  const { _id, name, url, images, thumbnailUrl } = exercise
  return {
    type: 'simple',
    exerciseId: freeId(_id, items),
    name_provisional: selectByLang(name) ?? '',
    url_provisional: url || false,
    images_provisional: images ? [...images] : false,
    thumbnailUrl,
    sets: 3,
    target: '',
    notes: '',
    rest: '0',
    status: 'pending',
  }
}
