import type { Workout, WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import { db } from '../../store/store'
import { inLibrary } from '../library'

const idsIn = (item: WorkoutItem) => {
  if (item.type === 'superset') return item.supersetExercises.map(member => member.supersetExerciseId)
  return item.type === 'simple' ? [item.exerciseId] : []
}

/** Returns the workouts of a team's library that contain the exercise. */
export const workoutsWith = (team: string, exerciseId: string) =>
  db.Workouts.find(inLibrary(team)).filter(({ exercises }) =>
    exercises.flatMap(idsIn).some(id => exerciseOf(id) === exerciseId),
  )

const markAsRemoved = (exercises: WorkoutItem[], exerciseId: string) => {
  for (const item of exercises) {
    if (item.type === 'simple' && exerciseOf(item.exerciseId) === exerciseId) item.removed = true
    if (item.type !== 'superset') continue
    for (const member of item.supersetExercises) {
      if (exerciseOf(member.supersetExerciseId) === exerciseId) member.removed = true
    }
  }
}

/**
 * Marks a deleted exercise as removed in the workouts of the team, which keep their copy of the exercise. Includes
 * workouts that wait for approval, because they will be part of the library later.
 */
export function updateExercisesInWorkouts(team: string, exerciseId: string) {
  for (const { _id } of workoutsWith(team, exerciseId)) {
    db.Workouts.change(_id, ({ exercises }) => markAsRemoved(exercises, exerciseId))
  }
  for (const { _id } of db.ItemsToValidate.find({ team, type: 'workouts' })) {
    db.ItemsToValidate.change(_id, item => markAsRemoved((item as unknown as Workout).exercises, exerciseId))
  }
}
