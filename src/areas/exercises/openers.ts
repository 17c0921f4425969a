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
  /** Of a new one, to begin with. */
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

/** What becomes of each exercise that is picked. */
export const whenPicked = shallowRef<(exercise: Exercise) => void>()

/** Lets people add one exercise after the other. */
export const openExercisePicker = (picked: (exercise: Exercise) => void) => {
  whenPicked.value = picked
  openDialog('libraryExerciseWorkouts')
}

interface AskedHistory {
  readonly name: string | { readonly default?: string }
  /** Also with the suffix that it has within a workout. */
  readonly exerciseId: string
  /** Whose results; clients leave it out. */
  readonly clientId?: string
  /** Opens one of the earlier workouts as a whole. */
  readonly seeWorkout?: (calEventId: string) => void
}
export const askedHistory = shallowRef<AskedHistory>()

/** Shows how an exercise went in earlier workouts. */
export const openExerciseHistory = (asked: AskedHistory) => {
  askedHistory.value = asked
  openDialog('exerciseHistoryModal')
}

export const openWorkoutCalculator = () => openDialog('workoutCalculator')
