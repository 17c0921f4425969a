import { defineAsyncComponent } from 'vue'

export { openPlanToValidate } from './editor'
/** The meals of a plan, each with the option that is looked at. */
export const MealList = defineAsyncComponent(() => import('./MealList.vue'))
