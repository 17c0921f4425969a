import type { Workout, WorkoutContent } from '@/both/contract/workouts'
import { fullName } from '@/both/people'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { applyEdit } from '../../connection/edits'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { forTeam, professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import {
  addToLibrary,
  approve,
  changeInLibrary,
  changeWaiting,
  inLibrary,
  removeFromLibrary,
} from '../library/approval'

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
  duplicateWorkout(caller, _id) {
    const original = db.Workouts.findOne({ _id, ...inLibrary(teamOf(caller), true) })
    if (!original) return refuse('notFound', 'Este entrenamiento ya no está en la biblioteca.')
    const author = professionalSide(caller)
    return db.Workouts.insert({
      ...original,
      ...{ _id: caller.newId(), name: `${original.name} - copia`, public: false },
      ...{ owner: author._id, ownerName: fullName(author), team: teamOf(caller) },
      ...{ createdAt: now(), updatedAt: now() },
    })
  },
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
