import { defineAsyncComponent } from 'vue'

export { mealSummary } from './nutrients'
export { openFoodInfo, openFoodOptions, openFoodToApprove, openMealSummary, openNewFood } from './openers'
/**
 * The dialog that shows, edits and creates foods. Required on screens that call `openNewFood` or `openFoodToApprove`.
 */
export const NewFoodModal = defineAsyncComponent(() => import('./newFoodModal.vue'))
export const OtherKinds = defineAsyncComponent(() => import('./OtherKinds.vue'))
export { foodKinds, valueLabels } from './labels'
