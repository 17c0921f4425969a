import { defineAsyncComponent } from 'vue'

export {
  openCompletedWorkout,
  openWorkout,
  openWorkoutRecording,
  trainWorkout,
  type CameFrom,
} from './openers'
/** Since when a workout is being recorded on this device; nothing when it is not. */
export { startOfRun } from './keptRun'
export { isResultWaiting, placeOfResult } from './waitingResult'
export { resultOf, type TaskResult } from './taskResult'
/** Has the code for a workout come before somebody opens one: there may be no line by then. */
export const fetchPlayer = () => void import('./workoutView.vue').catch(() => {})
/** Asks for effort, time, figures and comments: `<ResultFields v-model="result" />`. */
export const ResultFields = defineAsyncComponent(() => import('./ResultFields.vue'))
/** Asks how hard a video or a session was, and stores it: `<EffortForm :event="event" />`. */
export const EffortForm = defineAsyncComponent(() => import('./EffortForm.vue'))
