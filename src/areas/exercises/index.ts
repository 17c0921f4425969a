import { defineAsyncComponent } from 'vue'

export {
  openExerciseHistory,
  openExercisePicker,
  openExerciseToValidate,
  openWorkoutCalculator,
} from './openers'
export { itemOfExercise } from './pickedItem'
export { seriesText } from './seriesText'
/** Shows, changes and makes exercises: for every screen that lists any. */
export const ViewExerciseModal = defineAsyncComponent(() => import('./viewExerciseModal.vue'))
/** For `openExercisePicker`; it needs the one above beside it. */
export const LibraryExerciseWorkouts = defineAsyncComponent(() => import('./libraryExerciseWorkouts.vue'))
/** The list itself, for a screen that holds it beside something else. */
export const ExerciseList = defineAsyncComponent(() => import('./ExerciseList.vue'))
export const AddExercise = defineAsyncComponent(() => import('./AddExercise.vue'))
const loadHistory = () => import('./exerciseHistoryModal.vue')
const loadCalculator = () => import('./workoutCalculator.vue')
/** For `openExerciseHistory`. */
export const ExerciseHistoryModal = defineAsyncComponent(loadHistory)
/** For `openWorkoutCalculator`. */
export const WorkoutCalculator = defineAsyncComponent(loadCalculator)
/** The code of both. */
export const fetchWorkoutTools = () => Promise.all([loadHistory(), loadCalculator()])
