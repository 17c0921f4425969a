import type { WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import { db } from '../../store/store'

const partsOf = (item: WorkoutItem) => {
  if (item.type === 'simple') return [{ id: item.exerciseId, images: item.images_provisional }]
  if (item.type !== 'superset') return []
  return item.supersetExercises.map(({ supersetExerciseId, supersetImages_provisional }) => ({
    id: supersetExerciseId,
    images: supersetImages_provisional,
  }))
}

/** The library's exercises behind the items of a workout, and all pictures that either has. */
export function exercisesOf(items: readonly WorkoutItem[] = []) {
  const parts = items.flatMap(partsOf)
  const Exercises = db.Exercises.find({ _id: { $in: [...new Set(parts.map(({ id }) => exerciseOf(id)))] } })
  const pictures = [...parts, ...Exercises].flatMap(({ images }) => images || [])
  return { Exercises, Images: db.Images.find({ _id: { $in: pictures } }) }
}
