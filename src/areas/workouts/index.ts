import { defineAsyncComponent } from 'vue'

export { offerClientDraft, offerProgramDraft } from './editor/drafts'
export {
  openWorkoutForClient,
  openWorkoutForProgram,
  openWorkoutOfEvent,
  openWorkoutToValidate,
  openWorkoutView,
  type ProgramDay,
  type WorkoutTask,
} from './openers'
/** A workout item by item, as it is planned, or as it was done. */
export const WorkoutItems = defineAsyncComponent(() => import('./WorkoutItems.vue'))
export { exercisesIn, type ShownExercise } from './shownExercise'
