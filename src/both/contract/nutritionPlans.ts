import { z } from 'zod'
import {
  addedLater,
  done,
  id,
  idOf,
  list,
  referenceId,
  method,
  moment,
  publication,
  text,
  upTo,
  type Shape,
} from './define'
import { LONGEST_PLAN, MOST_FOODS, MOST_MEALS, MOST_OPTIONS, MOST_RECIPES } from '../sizes'
import { itemFields, listOf, saved, versionRead } from './library'

/** A number, or a text as it was typed. `amountOf` reads both. */
const amount = z.union([z.number(), text(40)])
const name = text(500)

const measures = list(z.object({ optionName: name, optionValue: amount }), 100)

/** A copy of a food, as it was when it was added, with a quantity. */
const foodInMeal = z.object({
  /** The id of the food, or another id if the option contains the food twice. */
  _id: referenceId,
  name,
  /** By language, if the food has several names. */
  names: z.record(text(20), name).optional(),
  type: z.enum(['generic', 'specific', 'supplement']),
  /** For 100 g. */
  energy: amount.optional(),
  fat: amount.optional(),
  carbs: amount.optional(),
  protein: amount.optional(),
  fiber: amount.optional(),
  /** Household measures by language. For a generic food: what can replace it. */
  options: z.union([measures, z.record(text(20), measures)]).optional(),
  urlAlimento: text(2000).optional(),
  /** The unit of the quantity. Default: grams. */
  measure: z.object({ name, value: amount }).optional(),
  valuesQuantity: z.object({
    quantity: amount,
    energy: amount.optional(),
    fat: amount.optional(),
    carbs: amount.optional(),
    protein: amount.optional(),
    fiber: amount.optional(),
  }),
})
export type FoodInMeal = Shape<typeof foodInMeal>

const mealOption = z.object({
  /** Missing in older plans: `withOptionIds` derives it from the position. */
  id: text(100).optional(),
  foodInTheMeal: list(foodInMeal, MOST_FOODS),
  /** The ids of the recipes. */
  recipes: list(referenceId, MOST_RECIPES),
})
export type MealOption = Shape<typeof mealOption>

const meal = z.object({
  mealId: z.number().int(),
  mealName: name,
  mealDescription: text().optional(),
  /** The index of the option that is shown, and included in the totals. */
  selectedOption: z.number().int().min(0),
  option: list(mealOption, MOST_OPTIONS),
})
export type Meal = Shape<typeof meal>

const target = z.object({
  /** In grams. */
  fat: amount,
  carbs: amount,
  protein: amount,
  fiber: amount.optional(),
  /** In kcal, calculated from the grams. */
  energy: amount.optional(),
  proteinPercent: amount.optional(),
  carbPercent: amount.optional(),
  fatPercent: amount.optional(),
})
export type PlanTarget = Shape<typeof target>

export const totals = z.object({
  currentEnergy: amount,
  currentFat: amount,
  currentCarbs: amount,
  currentProtein: amount,
  currentFiber: amount,
})
export type PlanTotals = Shape<typeof totals>

const content = {
  name,
  description: text(),
  meals: list(meal, MOST_MEALS),
  valuesTarget: target,
}
/** The content that the editor sends. The server calculates the totals. */
const planContent = upTo(LONGEST_PLAN, z.object(content))
export type PlanContent = Shape<typeof planContent>

const others = {
  name,
  description: text().optional(),
  valuesTarget: target.optional(),
  valuesPlan: totals.optional(),
}

export const nutritionPlanShape = z.looseObject({
  _id: idOf('NutritionPlans'),
  ...others,
  /** Missing in lists. */
  meals: content.meals.optional(),
  ...itemFields,
})
export type NutritionPlan = Shape<typeof nutritionPlanShape>

/** A client's own copy, which changes in the library do not affect. Its meals are in the client's `nutrition.meals`. */
export const clientPlanShape = z.looseObject({
  _id: id,
  ...others,
  /** The first copy of a library plan has the same id as that plan. Further copies have the id here. */
  libraryPlanId: id.optional(),
  /** false: the client does not see the plan. */
  userVisibility: z.boolean().nullish(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})
export type ClientPlan = Shape<typeof clientPlanShape>

/** The meals by the id of the plan. Only sent to screens that show them. */
export const mealsByPlan = z.record(id, content.meals)

/** The plan when the edit began. Fields that the user has not changed keep what others have written since. */
const start = addedLater(planContent)

export const methods = {
  /** Saves to the library, or hands in for approval if the owner requires it: see `saved`. */
  addNutritionPlan: method('team', [planContent], saved),
  updateNutritionPlan: method('team', [planContent, idOf('NutritionPlans'), start], saved),
  /** Changes a nutrition plan that waits for approval. */
  updateNutritionPlanToValidate: method('team', [planContent, idOf('ItemsToValidate'), start], done),
  validateNutritionPlan: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeNutritionPlan: method('team', [idOf('NutritionPlans'), versionRead], done),
  /** Returns the id of the copy, or false if the caller already has a copy with the same name. */
  duplicateNutritionPlan: method('team', [idOf('NutritionPlans')], z.union([id, z.literal(false)])),

  /** Gives a plan to a client, possibly based on a plan of the library. Returns the id of the client's copy. */
  addNutritionPlanToClient: method(
    'team',
    [planContent, idOf('Clients'), idOf('NutritionPlans').optional()],
    id,
  ),
  /** Changes the client's own copy. */
  updateNutritionPlanOfClient: method('team', [planContent, idOf('Clients'), referenceId, start], done),
  /** Sets whether the client sees the plan, and the days for which it is planned. */
  updateNutPlanVisibility: method('team', [idOf('Clients'), referenceId, z.boolean()], done),
  /** Deletes a client's copy of a plan, and removes it from the future days of the calendar. */
  removeNutritionPlanToClient: method('team', [idOf('Clients'), referenceId], done),
}

export const publications = {
  /** Without a page, only the names and the energy are sent. */
  allNutritionPlans: listOf('NutritionPlans'),
  nutritionPlanById: publication('team', [idOf('NutritionPlans')], ['NutritionPlans']),
  /** The meals of a client's own plans. Clients do not get the meals of hidden plans. */
  mealsOfClient: publication('signedIn', [idOf('Clients')], ['Clients']),
}
