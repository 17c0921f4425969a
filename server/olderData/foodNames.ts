import type { Food } from '@/both/contract/foods'
import type { FoodInMeal, Meal } from '@/both/contract/nutritionPlans'
import { toEditablePlan } from '@/both/nutrition'
import { isSame } from '@/both/sameness'
import { FOODS } from '../demo/nutritionPlans'
import { db } from '../store/store'

type Known = Pick<FoodInMeal, 'names' | 'options'>
type Measures = Readonly<Record<string, unknown>>

const knownOf = ({ name, options }: Food): Known | undefined =>
  typeof name === 'object' ? { names: name, options: options as FoodInMeal['options'] } : undefined

/**
 * Returns a function that finds the names and measures of a food in a plan. Foods of the platform are found by id or
 * name. Foods of teams are only found by id, because their names are private.
 */
function knownFoods() {
  const samples = new Map<string, Known>(FOODS.map(food => [food._id, food]))
  const byName = new Map<string, Known>()
  for (const food of db.Food.find({ public: true })) {
    const known = knownOf(food)
    for (const name of Object.values(known?.names ?? {})) byName.set(name, known!)
  }
  return ({ _id, name }: FoodInMeal) => {
    const own = db.Food.findOne(_id)
    const known = samples.get(_id) ?? (own && knownOf(own))
    return known && Object.values(known.names!).includes(name) ? known : byName.get(name)
  }
}

/**
 * Adds names in all languages to the foods in nutrition plans. Earlier versions of the application only stored the name
 * in the language of the user who added the food.
 */
export function addFoodNames() {
  const find = knownFoods()
  const withNames = (food: FoodInMeal): FoodInMeal => {
    const known = food && !food.names && find(food)
    if (!known) return food
    const own = (food.options as Measures | undefined)?.default ?? food.options
    const isTheSame = isSame(own, (known.options as Measures | undefined)?.default)
    return { ...food, names: known.names, ...(isTheSame && { options: known.options }) }
  }
  const named = (meals: readonly Meal[] = []) =>
    toEditablePlan({ meals: [...meals] }).meals.map(meal => ({
      ...meal,
      option: meal.option.map(option => ({ ...option, foodInTheMeal: option.foodInTheMeal.map(withNames) })),
    }))
  for (const table of [db.NutritionPlans, db.ClientMeals, db.ItemsToValidate] as (typeof db.ClientMeals)[])
    for (const { _id } of table.find({ meals: { $ne: null } }))
      table.change(_id, draft => (draft.meals = named(draft.meals)))
  for (const { _id } of db.ProgramsNutrition.find())
    db.ProgramsNutrition.change(_id, ({ plans = {} }) => {
      for (const plan of Object.values(plans)) plan.meals = named(plan.meals)
    })
}
