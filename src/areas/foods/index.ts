import { defineAsyncComponent } from 'vue'

export { mealSummary } from './nutrients'
export { openFoodInfo, openFoodOptions, openFoodToValidate, openMealSummary, openNewFood } from './openers'
/** Shows, changes and makes foods: for `openFood` and `openNewFood`. */
export const NewFoodModal = defineAsyncComponent(() => import('./newFoodModal.vue'))
export const OtherKinds = defineAsyncComponent(() => import('./OtherKinds.vue'))
export { foodKinds, valueLabels } from './words'
