import { defineAsyncComponent } from 'vue'

/** A workout item by item, as it is planned, or as it was done. */
export const WorkoutItems = defineAsyncComponent(() => import('./WorkoutItems.vue'))
export { exercisesIn, type ShownExercise } from './shownExercise'
