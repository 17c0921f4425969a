import type { Workout, WorkoutContent } from '@/both/contract/workouts'
import type { Caller } from '../../connection/caller'
import { applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { forTeam } from '../../connection/rights'
import { db } from '../../store/store'
import {
  addToLibrary,
  approve,
  changeInLibrary,
  changeWaiting,
  copyInLibrary,
  inLibrary,
  removeFromLibrary,
} from '../library'

export const methods = defineMethods({
  addWorkoutPrivate: add,
  addWorkoutToValidate: add,
  updateWorkout: update,
  updateWorkoutReturnValidation: update,
  updateWorkoutToValidate(caller, workout, _id, start) {
    changeWaiting(caller, 'Workouts', _id, draft => write(draft, workout, start))
  },
  validateWorkout: (caller, _id) => approve(caller, 'Workouts', _id),
  removeWorkout: (caller, _id) => removeFromLibrary(caller, 'Workouts', _id),
  duplicateWorkout: (caller, _id) => copyInLibrary(caller, 'Workouts', _id),
})

function add(caller: Caller, workout: WorkoutContent) {
  return addToLibrary(caller, 'Workouts', workout)
}

function update(caller: Caller, workout: WorkoutContent, _id: string, start?: WorkoutContent) {
  return changeInLibrary(caller, 'Workouts', _id, draft => write(draft, workout, start))
}

function write(draft: Workout, workout: WorkoutContent, start?: WorkoutContent) {
  if (start) applyEdit(draft, start, workout)
  else Object.assign(draft, workout)
}

export const publications = definePublications({
  allWorkouts: caller => forTeam(caller, team => ({ Workouts: db.Workouts.find(inLibrary(team, true)) })),
})
