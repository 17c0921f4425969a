import { shallowRef } from 'vue'
import type { Exercise } from '@/both/contract/exercises'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    viewExerciseModal: true
    libraryExerciseWorkouts: true
  }
}

interface Opened {
  /** Without one it is a new exercise. */
  readonly exerciseId?: string
  /** The owner looks through what a collaborator has handed in. */
  readonly validates?: boolean
}
export const opened = shallowRef<Opened>({})

const open = (what: Opened) => {
  opened.value = what
  openDialog('viewExerciseModal', { staticBackdrop: true, escape: false })
}
export const openNewExercise = () => open({})
export const openExercise = (exerciseId: string) => open({ exerciseId })
export const openExerciseToValidate = (exerciseId: string) => open({ exerciseId, validates: true })

/** What becomes of each exercise that is picked. */
export const whenPicked = shallowRef<(exercise: Exercise) => void>()

/** Lets people add one exercise after the other. */
export const openExercisePicker = (picked: (exercise: Exercise) => void) => {
  whenPicked.value = picked
  openDialog('libraryExerciseWorkouts')
}
