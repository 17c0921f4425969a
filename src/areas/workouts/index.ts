import { defineAsyncComponent } from 'vue'

export { offerClientDraft, offerProgramDraft } from './editor/drafts'
export {
  openSaveToLibrary,
  openWorkoutForClient,
  openWorkoutForProgram,
  openWorkoutOfEvent,
  openWorkoutToApprove,
  openWorkoutView,
  type ProgramDay,
  type WorkoutTask,
} from './openers'
export { mailWorkout, printWorkout } from './print'
/** The items of a workout, as planned or with their results. */
export const WorkoutItems = defineAsyncComponent(() => import('./WorkoutItems.vue'))
export { exercisesIn, seriesOf } from './shownExercise'
