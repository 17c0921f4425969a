import { markRaw, toRaw } from 'vue'
import type { FoodInMeal, Meal } from '@/both/contract/nutritionPlans'
import { copy } from '@/both/frozen'

// The measures of the foods are most of a plan, and no field changes them: without being followed they cost nothing
// while somebody types.

const keepStill = (food: FoodInMeal) => {
  if (food.options) markRaw(food.options)
  return food
}

export const newEntry = (food: FoodInMeal) => keepStill(copy(food))

export const keepMeasuresStill = (meals: readonly Meal[]) => {
  for (const { option } of toRaw(meals)) {
    for (const { foodInTheMeal } of option) foodInTheMeal.forEach(keepStill)
  }
}
