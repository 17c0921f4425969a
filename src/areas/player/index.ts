import { defineAsyncComponent } from 'vue'
import { fetchWorkoutTools } from '@/areas/exercises'

export {
  openCompletedWorkout,
  openWorkout,
  openWorkoutRecording,
  trainWorkout,
  type CameFrom,
} from './openers'
export { startOfRun } from './runStorage'
export { isResultWaiting, placeOfResult } from './resultInOutbox'
export { resultOf, type TaskResult } from './taskResult'
/** Loads the code of the player in advance, so that clients can also open workouts, cardio and videos while offline. */
export const fetchPlayer = () => {
  const parts = [
    () => import('./workoutView.vue'),
    fetchWorkoutTools,
    () => import('./cardioView.vue'),
    () => import('./videoSessionView.vue'),
  ]
  for (const load of parts) load().catch(() => {})
}
/** The fields for effort, time, energy and comments: `<ResultFields v-model="result" />`. */
export const ResultFields = defineAsyncComponent(() => import('./ResultFields.vue'))
/** The result form of a video or a live session: `<EffortForm :event="event" />`. */
export const EffortForm = defineAsyncComponent(() => import('./EffortForm.vue'))
