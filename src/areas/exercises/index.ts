import { defineAsyncComponent } from 'vue'

export {
  openExerciseHistory,
  openExercisePicker,
  openExerciseToApprove,
  openWorkoutCalculator,
} from './openers'
export { itemOfExercise } from './itemOfExercise'
export { formatSetResult } from './formatSetResult'
/**
 * The dialog that shows, edits and creates exercises. Required on screens that contain an exercise list or call
 * `openExerciseToApprove`.
 */
export const ViewExerciseModal = defineAsyncComponent(() => import('./viewExerciseModal.vue'))
/** The dialog for `openExercisePicker`. The screen must also contain `ViewExerciseModal`. */
export const LibraryExerciseWorkouts = defineAsyncComponent(() => import('./libraryExerciseWorkouts.vue'))
/** The list of exercises, for screens that show it next to other content, such as a workout. */
export const ExerciseList = defineAsyncComponent(() => import('./ExerciseList.vue'))
export const AddExercise = defineAsyncComponent(() => import('./AddExercise.vue'))
const loadHistory = () => import('./exerciseHistoryModal.vue')
const loadCalculator = () => import('./workoutCalculator.vue')
/** The dialog for `openExerciseHistory`. */
export const ExerciseHistoryModal = defineAsyncComponent(loadHistory)
/** The dialog for `openWorkoutCalculator`. */
export const WorkoutCalculator = defineAsyncComponent(loadCalculator)
/** Loads the code of the exercise history and of the calculator in advance. */
export const fetchWorkoutTools = () => Promise.all([loadHistory(), loadCalculator()])
