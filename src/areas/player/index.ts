import { defineAsyncComponent } from 'vue'
import { fetchWorkoutTools } from '@/areas/exercises'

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
/** Has the code for whatever is trained come before somebody opens it: there may be no line by then. */
export const fetchPlayer = () => {
  const parts = [
    () => import('./workoutView.vue'),
    fetchWorkoutTools,
    () => import('./cardioView.vue'),
    () => import('./videoSessionView.vue'),
  ]
  for (const load of parts) load().catch(() => {})
}
/** Asks for effort, time, figures and comments: `<ResultFields v-model="result" />`. */
export const ResultFields = defineAsyncComponent(() => import('./ResultFields.vue'))
/** Asks how hard a video or a session was, and stores it: `<EffortForm :event="event" />`. */
export const EffortForm = defineAsyncComponent(() => import('./EffortForm.vue'))
