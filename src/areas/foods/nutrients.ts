import type { Food, FoodPortion } from '@/both/contract/foods'
import type { FoodInMeal } from '@/both/contract/nutritionPlans'
import { amountOf, ENERGY_PER_GRAM, valuesOfFoods, type Nutrient } from '@/both/nutrition'
import { selectByLang } from '@/core/helpers/lang'

export type Macro = keyof typeof ENERGY_PER_GRAM

type Amount = number | string | null
/** A food of the library, or one of a meal, whose name is in one language. */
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

/** How much of a food's energy a nutrient gives, in per cent. */
export const percentageCurrent = (food: ShownFood, macro: Macro) =>
  percentage(amountOf(food[macro]) * ENERGY_PER_GRAM[macro], amountOf(food.energy))

/** The totals of one option of a meal. */
export interface MealSummary {
  readonly totalProtein: number
  readonly totalCarbs: number
  readonly totalFat: number
  readonly totalFiber: number
  readonly totalKcal: number
}
export const TOTALS = { carbs: 'totalCarbs', protein: 'totalProtein', fat: 'totalFat' } as const

/** How much of the grams of the three a nutrient has in a meal, in per cent. */
export const percentageMeal = (summary: MealSummary, macro: Macro) =>
  percentage(summary[TOTALS[macro]], summary.totalCarbs + summary.totalProtein + summary.totalFat)

/** Adds up what a meal's foods have in their quantities. */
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

/** In the reader's language: what replaces 100 g of a generic food, or the measures of another one. */
export const portionsOf = ({ options }: Pick<ShownFood, 'options'>) =>
  selectByLang<readonly FoodPortion[]>(options) ?? []
