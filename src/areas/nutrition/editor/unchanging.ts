import { markRaw, toRaw } from 'vue'
import type { FoodInMeal, Meal } from '@/both/contract/nutritionPlans'
import { copy } from '@/both/frozen'

// `markRaw` keeps the measures of foods out of Vue's reactivity. They are most of a plan's data and no field changes
// them, so typing stays fast.

const excludeFromReactivity = (food: FoodInMeal) => {
  if (food.options) markRaw(food.options)
  return food
}

export const newEntry = (food: FoodInMeal) => excludeFromReactivity(copy(food))

export const keepMeasuresStill = (meals: readonly Meal[]) => {
  for (const { option } of toRaw(meals)) {
    for (const { foodInTheMeal } of option) foodInTheMeal.forEach(excludeFromReactivity)
  }
}
