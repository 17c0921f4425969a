import { LONGEST_LIST } from '@/both/contract/lists'
import { workoutShape } from '@/both/contract/workouts'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields } from '../../rights/readable'
import { forTeam } from '../../rights/rights'
import { db } from '../../store/store'
import { inLibrary, inLists, libraryKind, listOf } from '../library'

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

const IN_LISTS = selectFields(Object.keys(workoutShape.shape).filter(field => field !== 'exercises'))
const NAMES = selectFields(['name', 'removed'])

export const publications = definePublications({
  allWorkouts: listOf('Workouts', {
    find: caller => db.Workouts.find(inLists(caller, true), IN_LISTS),
    all: caller => db.Workouts.find(inLists(caller, true), { limit: LONGEST_LIST }),
  }),
  workoutNames: caller =>
    forTeam(caller, () => ({ Workouts: db.Workouts.find(inLists(caller, true), NAMES) })),
  workoutById: (caller, _id) =>
    forTeam(caller, team => ({ Workouts: db.Workouts.find({ $and: [inLibrary(team, true), { _id }] }) })),
})
