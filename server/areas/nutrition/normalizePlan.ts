import type { Meal, MealOption, PlanTarget } from '@/both/contract/nutritionPlans'
import { optionsOf, totalsOf, withEnergy } from '@/both/nutrition'
import type { Caller } from '../../rights/caller'
import { teamOf } from '../../rights/rights'
import { db } from '../../store/store'

interface Planned {
  readonly meals?: readonly Meal[]
  readonly valuesTarget?: PlanTarget
}
const NO_TARGET: PlanTarget = { protein: 0, carbs: 0, fat: 0 }

/**
 * Returns the fields of a plan, ready to be stored. Calculates the totals, and removes recipes that the team may not
 * read. Recipes that were deleted from the library stay.
 */
export function normalizePlan(caller: Caller, { meals = [], valuesTarget = NO_TARGET }: Planned) {
  const recipeIds = new Set(meals.flatMap(meal => optionsOf(meal).flatMap(({ recipes }) => recipes)))
  const readable = { _id: { $in: [...recipeIds] }, $or: [{ team: teamOf(caller) }, { public: true }] }
  const known = new Set(db.Recipes.find(readable, { fields: { _id: 1 } }).map(({ _id }) => _id))
  const withKnown = (option: MealOption) => ({
    ...option,
    recipes: option.recipes.filter(recipe => known.has(recipe)),
  })
  const right = meals.map(meal => {
    const option = optionsOf(meal).map(withKnown)
    return { ...meal, option, selectedOption: Math.min(meal.selectedOption ?? 0, option.length - 1) }
  })
  return { meals: right, valuesPlan: totalsOf(right), valuesTarget: withEnergy(valuesTarget) }
}
