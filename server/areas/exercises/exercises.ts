import type { ExerciseContent } from '@/both/contract/exercises'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { forTeam, teamOf } from '../../rights/rights'
import { db } from '../../store/store'
import { inLibrary, libraryKind, picturesOf } from '../library'
import { findPictures } from './pictures'
import { findExercises } from './search'
import { updateOfferedTags } from './tags'
import { updateExercisesInWorkouts, workoutsWith } from './workouts'

const exercises = libraryKind('Exercises', {
  waitsAs: 'exercises',
  inLanguages: ['name', 'description', 'tags'],
  together: ['url', 'images'],
  derived: ['thumbnailUrl'],
  afterChange(caller, before, after) {
    updateOfferedTags(teamOf(caller), before, after)
    if (before && !after) updateExercisesInWorkouts(teamOf(caller), before._id)
  },
})

export const methods = defineMethods({
  addExercisePrivate: exercises.add,
  addExerciseToValidate: exercises.add,
  updateExercise: update,
  updateExerciseReturnValidation: update,
  updateExerciseToValidate: (caller, exercise, _id, _changedTags, start) =>
    exercises.updateWaiting(caller, exercise, _id, start),
  validateExercise: exercises.approve,
  removeExercise: exercises.remove,
  checklWorkoutsByExerciseId: (caller, _id) => workoutsWith(teamOf(caller), _id).map(({ name }) => name),
})

function update(
  caller: Caller,
  exercise: ExerciseContent,
  _id: string,
  _changedTags: readonly string[],
  start?: ExerciseContent,
) {
  return exercises.update(caller, exercise, _id, start)
}

export const publications = definePublications({
  allExercises: (caller, limit, search, shared, tags, andOr, language) =>
    forTeam(caller, () => {
      const { found, count } = findExercises(caller, { search, shared, tags, andOr, language }, limit)
      const Images = db.Images.find({ _id: { $in: picturesOf(found) } })
      return { Exercises: found, Images, counts: { allExercisesCount: count } }
    }),
  exercisesById: (caller, ids) =>
    forTeam(caller, team => {
      const found = db.Exercises.find({ _id: { $in: ids }, ...inLibrary(team, true) })
      return { Exercises: found, Images: db.Images.find({ _id: { $in: picturesOf(found) } }) }
    }),
  exercisesImagesById: ({ teamId }, ids) => (teamId ? { Images: findPictures(teamId, ids) } : {}),
})
