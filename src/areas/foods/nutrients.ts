import type { Food, FoodPortion } from '@/both/contract/foods'
import { amountOf } from '@/both/foods'
import { selectByLang } from '@/core/helpers/lang'

/** What a gram of them gives, in kcal. */
const ENERGY = { carbs: 4, protein: 4, fat: 9 }
export type Macro = keyof typeof ENERGY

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
  percentage((amountOf(food[macro]) ?? 0) * ENERGY[macro], amountOf(food.energy) ?? 0)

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

interface Eaten {
  readonly valuesQuantity?: { readonly [value: string]: unknown }
}
/** Adds up what a meal's foods have in their quantities. */
export const mealSummary = (foods: readonly Eaten[]): MealSummary => {
  const total = (value: string) => {
    const sum = foods.reduce(
      (before, { valuesQuantity }) => before + (amountOf(valuesQuantity?.[value]) ?? 0),
      0,
    )
    return Math.round(sum * 100) / 100
  }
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
