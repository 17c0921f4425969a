import { defineAsyncComponent } from 'vue'

export { mealSummary } from './nutrients'
export { openFoodInfo, openFoodOptions, openFoodToValidate, openMealSummary, openNewFood } from './openers'
/**
 * The dialog that shows, edits and creates foods. Screens that call `openNewFood` or `openFoodToValidate` have to
 * contain it.
 */
export const NewFoodModal = defineAsyncComponent(() => import('./newFoodModal.vue'))
export const OtherKinds = defineAsyncComponent(() => import('./OtherKinds.vue'))
export { foodKinds, valueLabels } from './labels'
