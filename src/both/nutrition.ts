/**
 * Calculates the energy and nutrients of foods, meals and nutrition plans, and translates their names. Also converts
 * old plans, which are stored in another form.
 */
import type {
  FoodInMeal,
  Meal,
  MealOption,
  PlanContent,
  PlanTarget,
  PlanTotals,
} from './contract/nutritionPlans'
import type { Language } from './contract/core'
import type { Food } from './contract/foods'
import { wordIn } from './defaultWords'
import { randomId } from './ids'
import { withOptionIds } from './mealOptions'
import { storedNumber } from './storedNumber'

export const NUTRIENTS = ['energy', 'protein', 'carbs', 'fat', 'fiber'] as const
export type Nutrient = (typeof NUTRIENTS)[number]
export type Values = Record<Nutrient, number>
type Amount = number | string | null | undefined

/** In kcal. */
export const ENERGY_PER_GRAM = { protein: 4, carbs: 4, fat: 9 } as const

/** Reads a stored or typed number. Missing and invalid values count as 0. */
export const amountOf = (value: Amount) => storedNumber(value) ?? 0

type Measure = FoodInMeal['measure']
/** Whether a quantity is in grams, and not in a measure such as spoons. */
export const isInGrams = (measure: Measure) => !measure || measure.value === 'grams'
const gramsIn = (quantity: Amount, measure: Measure) =>
  amountOf(quantity) * (isInGrams(measure) ? 1 : amountOf(measure!.value))
export const gramsOf = ({ measure, valuesQuantity }: FoodInMeal) => gramsIn(valuesQuantity.quantity, measure)

/** Returns the quantity of a food, with its energy and nutrients, in the form in which meals store them. */
export function valuesFor(food: FoodInMeal, quantity: Amount): FoodInMeal['valuesQuantity'] {
  const portion = gramsIn(quantity, food.measure) / 100
  const value = (nutrient: Nutrient) => (amountOf(food[nutrient]) * portion).toFixed(2)
  const { fiber } = food.valuesQuantity
  return {
    quantity: quantity ?? '',
    energy: value('energy'),
    fat: value('fat'),
    carbs: value('carbs'),
    protein: value('protein'),
    ...(fiber !== undefined && { fiber: fiber && amountOf(food.fiber) ? value('fiber') : fiber }),
  }
}

/**
 * Creates the copy of a food that a meal stores, with a quantity of 100 g. `name` is the food's name in the language of
 * the user.
 */
export function createFoodInMeal(
  food: Food,
  name: string,
  { foodInTheMeal }: MealOption,
  newId: () => string,
): FoodInMeal {
  const { energy, fat, carbs, protein, fiber, type, options, urlAlimento } = food
  const hasFiber = fiber !== undefined && fiber !== null && fiber !== ''
  const values = { energy, fat, carbs, protein, ...(hasFiber && { fiber }) }
  return {
    _id: foodInTheMeal.some(({ _id }) => _id === food._id) ? newId() : food._id,
    name,
    type,
    ...values,
    ...(typeof food.name === 'object' && { names: food.name }),
    ...(options && { options: options as FoodInMeal['options'] }),
    ...(urlAlimento && { urlAlimento }),
    valuesQuantity: { quantity: 100, ...values },
  }
}

const NOTHING: Values = { energy: 0, protein: 0, carbs: 0, fat: 0, fiber: 0 }
const sum = (all: readonly Values[]) => {
  const total = { ...NOTHING }
  for (const values of all) for (const nutrient of NUTRIENTS) total[nutrient] += values[nutrient]
  return total
}
const valuesOf = ({ valuesQuantity }: FoodInMeal) => {
  const values = { ...NOTHING }
  for (const nutrient of NUTRIENTS) values[nutrient] = amountOf(valuesQuantity[nutrient])
  return values
}

/** Returns the energy and nutrients of all foods together. */
export const valuesOfFoods = (foods: readonly FoodInMeal[]) => sum(foods.filter(Boolean).map(valuesOf))

/** Returns the options of a meal. In older plans, the meal itself contains the foods of its only option. */
export const optionsOf = (meal: Meal) => {
  const { foodInTheMeal = [] } = meal as { foodInTheMeal?: FoodInMeal[] }
  return withOptionIds(meal.option?.length ? meal.option : [{ foodInTheMeal, recipes: [] }])
}
/** Returns the selected option of a meal. */
export const shownOption = (meal: Meal) => optionsOf(meal)[meal.selectedOption ?? 0]

/** Returns the name of a food in a language. Without a translation, returns the name that is stored in the meal. */
export const foodNameIn = (language: Language, { name, names }: Pick<FoodInMeal, 'name' | 'names'>) =>
  names?.[language] ?? name

type Portions = readonly { readonly optionName: string; readonly optionValue: number | string }[]
/** Translates the measure of a food. The measures of all languages are in the same order. */
const measureIn = (language: Language, { measure, options }: FoodInMeal) => {
  if (!measure || isInGrams(measure) || !options || Array.isArray(options)) return measure
  const byLanguage = options as Readonly<Record<string, Portions>>
  const isSame = ({ optionName }: Portions[number]) => optionName === measure.name
  const at = Object.values(byLanguage)
    .map(portions => portions.findIndex(isSame))
    .find(at => at >= 0)
  const translated = byLanguage[language]?.[at ?? -1]
  return translated && amountOf(translated.optionValue) === amountOf(measure.value)
    ? { ...measure, name: translated.optionName }
    : measure
}
/** Translates the name and the measure of a food. */
export const foodIn = (language: Language, food: FoodInMeal): FoodInMeal => {
  const measure = measureIn(language, food)
  return { ...food, name: foodNameIn(language, food), ...(measure && { measure }) }
}
export const mealsIn = (language: Language, meals: readonly Meal[]): Meal[] =>
  meals.map(meal => ({
    ...meal,
    mealName: wordIn(language, meal.mealName),
    option: optionsOf(meal).map(option => ({
      ...option,
      foodInTheMeal: option.foodInTheMeal.filter(Boolean).map(food => foodIn(language, food)),
    })),
  }))

/** Returns the ids of all recipes in the meals. */
export const recipesIn = (meals: readonly Meal[]) => [
  ...new Set(meals.flatMap(meal => optionsOf(meal).flatMap(({ recipes }) => recipes.filter(Boolean)))),
]
export const valuesOfMeal = (meal: Meal) => valuesOfFoods(shownOption(meal)?.foodInTheMeal ?? [])
export const valuesOfMeals = (meals: readonly Meal[]) => sum(meals.map(valuesOfMeal))

/** Returns the totals of a plan, as they are stored. */
export function totalsOf(meals: readonly Meal[]): PlanTotals {
  const { energy, fat, carbs, protein, fiber } = valuesOfMeals(meals)
  return {
    currentEnergy: energy.toFixed(2),
    currentFat: fat.toFixed(2),
    currentCarbs: carbs.toFixed(2),
    currentProtein: protein.toFixed(2),
    currentFiber: fiber.toFixed(2),
  }
}

type Grams = Pick<PlanTarget, 'protein' | 'carbs' | 'fat'>
export const energyOf = ({ protein, carbs, fat }: Grams) =>
  9 * amountOf(fat) + 4 * amountOf(carbs) + 4 * amountOf(protein)
/** Returns the target with its energy, calculated from the grams. */
export const withEnergy = (target: PlanTarget): PlanTarget => ({
  ...target,
  energy: Math.round(energyOf(target)),
})

type StoredPlan = Partial<Pick<PlanContent, 'name' | 'description' | 'meals' | 'valuesTarget'>>
/** Returns the fields of a plan that can be edited. Also converts old plans, which are stored in another form. */
export const toEditablePlan = ({
  name = '',
  description = '',
  meals = [],
  valuesTarget = { protein: 0, carbs: 0, fat: 0 },
}: StoredPlan): PlanContent => ({
  name,
  description,
  valuesTarget: withEnergy(valuesTarget),
  meals: meals.map(meal => {
    const { foodInTheMeal: _, ...own } = meal as Meal & { foodInTheMeal?: unknown }
    // Some stored plans contain empty entries in place of deleted foods.
    const option = optionsOf(meal).map(each => ({
      ...each,
      foodInTheMeal: each.foodInTheMeal.filter(food => !!food),
    }))
    return { ...own, option, selectedOption: meal.selectedOption ?? 0 }
  }),
})

export const newOption = (): MealOption => ({ id: randomId(), foodInTheMeal: [], recipes: [] })
export const newMeal = (mealName: string): Meal => ({
  mealId: Math.floor(Math.random() * 1_000_000_000),
  mealName,
  mealDescription: '',
  option: [newOption()],
  selectedOption: 0,
})
export const newPlan = (firstMeal: string): PlanContent => ({
  name: '',
  description: '',
  valuesTarget: { fat: 0, carbs: 0, protein: 0, fiber: 0 },
  meals: [newMeal(firstMeal)],
})

/**
 * Returns the id of a group of nutrition plans. Old references contain the name of the group instead of its id, such as
 * "Grupo - Core plan".
 */
export const groupIdOf = (reference: string, ownerId = '') => {
  const hyphen = reference.indexOf('-')
  if (hyphen < 0) return reference
  return `${reference
    .slice(hyphen + 1)
    .trim()
    .replaceAll(' ', '_')}_${ownerId}`
}
