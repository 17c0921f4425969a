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
export const openedExercise = shallowRef<Opened>({})

export const latestExercises = latestItems()

const open = (item: Opened) => {
  openedExercise.value = item
  openDialog('viewExerciseModal', { staticBackdrop: true })
}
export const openNewExercise = (name = '') => open({ name: name.trim() })
export const openExercise = (id: string) => open({ id })
export const openExerciseToApprove = (id: string) => open({ id, isForApproval: true })

/** Called with each exercise that the user adds in the dialog of `openExercisePicker`. */
export const onExercisePicked = shallowRef<(exercise: Exercise) => void>()

/** Opens a dialog in which the user can add several exercises. Calls `picked` for each of them. */
export const openExercisePicker = (picked: (exercise: Exercise) => void) => {
  onExercisePicked.value = picked
  openDialog('libraryExerciseWorkouts')
}

interface HistoryRequest {
  readonly name: string | { readonly default?: string }
  /** The id of the exercise in the library or in a workout. In a workout, it may have a suffix such as "_1". */
  readonly exerciseId: string
  /** The client whose results are shown. Undefined if clients open their own history. */
  readonly clientId?: string
  /** Opens the workout in which a result was recorded. */
  readonly seeWorkout?: (calEventId: string) => void
}
export const historyRequest = shallowRef<HistoryRequest>()

/** Shows the results of an exercise in earlier workouts. */
export const openExerciseHistory = (request: HistoryRequest) => {
  historyRequest.value = request
  openDialog('exerciseHistoryModal')
}

export const openWorkoutCalculator = () => openDialog('workoutCalculator')
