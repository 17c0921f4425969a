import type { WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import type { Caller } from '../../rights/caller'
import { db } from '../../store/store'
import { picturesOf } from '../library'

const partsOf = (item: WorkoutItem) => {
  if (item.type === 'simple') return [{ id: item.exerciseId, images: item.images_provisional }]
  if (item.type !== 'superset') return []
  return item.supersetExercises.map(({ supersetExerciseId, supersetImages_provisional }) => ({
    id: supersetExerciseId,
    images: supersetImages_provisional,
  }))
}

const SHOWN = {
  fields: { name: 1, description: 1, url: 1, thumbnailUrl: 1, images: 1, removed: 1 },
} as const

/**
 * Returns the exercises that the items of a workout use, with all pictures. Leaves out exercises of other teams,
 * because a page could send the id of any exercise.
 */
export function exercisesOf({ teamId }: Caller, items: readonly WorkoutItem[] = []) {
  const parts = items.flatMap(partsOf)
  const ids = [...new Set(parts.map(({ id }) => exerciseOf(id)))]
  const own = { _id: { $in: ids }, $or: [{ team: teamId }, { public: true }] }
  // Exercises that wait for approval can already be used.
  const waiting = db.ItemsToValidate.find({ _id: { $in: ids }, team: teamId, type: 'exercises' }, SHOWN)
  const library = db.Exercises.find(own, SHOWN)
  const known = new Set(library.map(({ _id }) => _id))
  const Exercises = [...library, ...(waiting as typeof library).filter(({ _id }) => !known.has(_id))]
  return { Exercises, Images: db.Images.find({ _id: { $in: picturesOf([...parts, ...Exercises]) } }) }
}
