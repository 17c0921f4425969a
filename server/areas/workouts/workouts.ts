import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { forTeam } from '../../connection/rights'
import { db } from '../../store/store'
import { inLibrary, libraryKind } from '../library'

const workouts = libraryKind('Workouts', { waitsAs: 'workouts' })

export const methods = defineMethods({
  addWorkoutPrivate: workouts.add,
  addWorkoutToValidate: workouts.add,
  updateWorkout: workouts.update,
  updateWorkoutReturnValidation: workouts.update,
  updateWorkoutToValidate: workouts.updateWaiting,
  validateWorkout: workouts.approve,
  removeWorkout: workouts.remove,
  duplicateWorkout: workouts.copy,
})

export const publications = definePublications({
  allWorkouts: caller => forTeam(caller, team => ({ Workouts: db.Workouts.find(inLibrary(team, true)) })),
})
