/**
 * Most of the data of a plan are the measures of its foods (`options`), which the editor never changes. `markRaw`
 * excludes these measures from Vue's reactivity, so that typing stays fast.
 */
import { markRaw, toRaw } from 'vue'
import type { FoodInMeal, Meal } from '@/both/contract/nutritionPlans'
import { copy } from '@/both/frozen'

const markMeasuresRaw = (food: FoodInMeal) => {
  if (food.options) markRaw(food.options)
  return food
}

export const copyFood = (food: FoodInMeal) => markMeasuresRaw(copy(food))

export const excludeMeasuresFromReactivity = (meals: readonly Meal[]) => {
  for (const { option } of toRaw(meals)) {
    for (const { foodInTheMeal } of option) foodInTheMeal.forEach(markMeasuresRaw)
  }
}
