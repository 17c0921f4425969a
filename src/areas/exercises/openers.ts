import { shallowRef } from 'vue'
import { latestItems, type OpenedItem } from '@/areas/library'
import type { Exercise } from '@/both/contract/exercises'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewExerciseModal: true
    libraryExerciseWorkouts: true
    exerciseHistoryModal: true
    workoutCalculator: true
  }
}

interface Opened extends OpenedItem {
  /** The initial name of a new exercise. */
  readonly name?: string
}
export const opened = shallowRef<Opened>({})

export const latestExercises = latestItems()

const open = (what: Opened) => {
  opened.value = what
  openDialog('viewExerciseModal', { staticBackdrop: true })
}
export const openNewExercise = (name = '') => open({ name: name.trim() })
export const openExercise = (id: string) => open({ id })
export const openExerciseToValidate = (id: string) => open({ id, validates: true })

/** Called with each exercise that the user picks. */
export const whenPicked = shallowRef<(exercise: Exercise) => void>()

/** Opens a dialog in which the user can add several exercises. */
export const openExercisePicker = (picked: (exercise: Exercise) => void) => {
  whenPicked.value = picked
  openDialog('libraryExerciseWorkouts')
}

interface AskedHistory {
  readonly name: string | { readonly default?: string }
  /** The id in the library, or the id in a workout, which may have a suffix. */
  readonly exerciseId: string
  /** The client whose results are shown. Undefined if clients open their own. */
  readonly clientId?: string
  /** Opens the whole workout of an earlier result. */
  readonly seeWorkout?: (calEventId: string) => void
}
export const askedHistory = shallowRef<AskedHistory>()

/** Shows the results of an exercise in earlier workouts. */
export const openExerciseHistory = (asked: AskedHistory) => {
  askedHistory.value = asked
  openDialog('exerciseHistoryModal')
}

export const openWorkoutCalculator = () => openDialog('workoutCalculator')
