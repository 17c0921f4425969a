import { defineAsyncComponent } from 'vue'

export {
  mealSummary,
  percentageCurrent,
  percentageMeal,
  portionsOf,
  type MealSummary,
  type ShownFood,
} from './nutrients'
export {
  openFood,
  openFoodInfo,
  openFoodOptions,
  openFoodToValidate,
  openMealSummary,
  openNewFood,
} from './openers'
/** Shows, changes and makes foods: for `openFood` and `openNewFood`. */
export const NewFoodModal = defineAsyncComponent(() => import('./newFoodModal.vue'))
