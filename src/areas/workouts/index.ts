import { defineAsyncComponent } from 'vue'

export { offerClientDraft, offerProgramDraft } from './editor/drafts'
export {
  openSaveToLibrary,
  openWorkoutForClient,
  openWorkoutForProgram,
  openWorkoutOfEvent,
  openWorkoutToValidate,
  openWorkoutView,
  type ProgramDay,
  type WorkoutTask,
} from './openers'
export { mailWorkout, printWorkout } from './print'
/** A workout item by item, as it is planned, or as it was done. */
export const WorkoutItems = defineAsyncComponent(() => import('./WorkoutItems.vue'))
export { exercisesIn, seriesOf } from './shownExercise'
