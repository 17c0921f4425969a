import type { Exercise } from '@/both/contract/exercises'
import type { SimpleItem, WorkoutItem } from '@/both/contract/workouts'
import { freeExerciseId } from '@/both/workoutItems'
import { selectByLang } from '@/core/helpers/lang'

/**
 * Creates the workout item for an exercise. `items` are the other items of the workout, whose ids cannot be used again.
 */
export const itemOfExercise = (exercise: Exercise, items: readonly WorkoutItem[]): SimpleItem => {
  const { _id, name, url, images, thumbnailUrl } = exercise
  return {
    type: 'simple',
    exerciseId: freeExerciseId(_id, items),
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
