import { defineAsyncComponent } from 'vue'

export {
  offerClientPlanDraft,
  openNewPlan,
  openPlanForClient,
  openPlanOfClient,
  openPlanOfLibrary,
  openPlanToValidate,
} from './editor'
export { printPlan, mailPlan } from './print'
/** The meals of a plan, each with the option that is looked at. */
export const MealList = defineAsyncComponent(() => import('./MealList.vue'))
