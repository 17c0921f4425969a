import type { Food, FoodPortion } from '@/both/contract/foods'
import type { FoodInMeal } from '@/both/contract/nutritionPlans'
import { amountOf, ENERGY_PER_GRAM, valuesOfFoods, type Nutrient } from '@/both/nutrition'
import { selectByLang } from '@/core/helpers/lang'

export type Macro = keyof typeof ENERGY_PER_GRAM

type Amount = number | string | null
/**
 * A food of the library or of a meal. In a meal, the name of a food is a text, not an object with several languages.
 */
export type ShownFood = {
  readonly name: Food['name']
  readonly type?: string
  readonly urlAlimento?: string
  readonly options?: Food['options']
} & { readonly [Value in Macro | 'fiber' | 'energy']?: Amount }

const percentage = (part: number, whole: number) => {
  const share = Math.round((part * 100) / whole)
  return Number.isFinite(share) ? share : 0
}

/** The share of a nutrient in the energy of a food, in percent. */
export const percentageCurrent = (food: ShownFood, macro: Macro) =>
  percentage(amountOf(food[macro]) * ENERGY_PER_GRAM[macro], amountOf(food.energy))

/** The total energy and nutrients of a meal. */
export interface MealSummary {
  readonly totalProtein: number
  readonly totalCarbs: number
  readonly totalFat: number
  readonly totalFiber: number
  readonly totalKcal: number
}
export const TOTALS = { carbs: 'totalCarbs', protein: 'totalProtein', fat: 'totalFat' } as const

/** The share of a nutrient in the total weight of carbohydrates, protein and fat, in percent. */
export const percentageMeal = (summary: MealSummary, macro: Macro) =>
  percentage(summary[TOTALS[macro]], summary.totalCarbs + summary.totalProtein + summary.totalFat)

/** Adds up the energy and nutrients of the foods in a meal. */
export const mealSummary = (foods: readonly FoodInMeal[]): MealSummary => {
  const totals = valuesOfFoods(foods)
  const total = (nutrient: Nutrient) => Math.round(totals[nutrient] * 100) / 100
  return {
    totalProtein: total('protein'),
    totalCarbs: total('carbs'),
    totalFat: total('fat'),
    totalFiber: total('fiber'),
    totalKcal: total('energy'),
  }
}

/**
 * Returns the measures of a food, such as a spoon. For a generic food, returns the foods that can replace 100 g of it.
 */
export const portionsOf = ({ options }: Pick<ShownFood, 'options'>) =>
  selectByLang<readonly FoodPortion[]>(options) ?? []
