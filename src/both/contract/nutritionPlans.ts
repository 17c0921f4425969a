import { z } from 'zod'
import {
  added,
  done,
  id,
  idOf,
  list,
  mentioned,
  method,
  moment,
  publication,
  text,
  upTo,
  type Shape,
} from './define'
import { LONGEST_PLAN, MOST_FOODS, MOST_MEALS, MOST_OPTIONS, MOST_RECIPES } from '../sizes'
import { envelope, listOf, saved, versionRead } from './library'

/** Stored as a number or as it was typed; `amountOf` reads both. */
const amount = z.union([z.number(), text(40)])
const name = text(500)

const measures = list(z.object({ optionName: name, optionValue: amount }), 100)

/** A copy of a food as it was when it was added, in a quantity. */
const foodInMeal = z.object({
  /** The food's own id, or another one where the option holds the food twice. */
  _id: mentioned,
  name,
  /** By language, where the food has several. */
  names: z.record(text(20), name).optional(),
  type: z.enum(['generic', 'specific', 'supplement']),
  /** For 100 g. */
  energy: amount.optional(),
  fat: amount.optional(),
  carbs: amount.optional(),
  protein: amount.optional(),
  fiber: amount.optional(),
  /** Household measures by language; of a generic food, what may stand in its place. */
  options: z.union([measures, z.record(text(20), measures)]).optional(),
  urlAlimento: text(2000).optional(),
  /** Of the quantity; without one it is in grams. */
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
  /** Older plans and pages have none: `withOptionIds` derives it from the place. */
  id: text(100).optional(),
  foodInTheMeal: list(foodInMeal, MOST_FOODS),
  /** Their ids. */
  recipes: list(mentioned, MOST_RECIPES),
})
export type MealOption = Shape<typeof mealOption>

const meal = z.object({
  mealId: z.number().int(),
  mealName: name,
  mealDescription: text().optional(),
  /** The one that is shown, and counts in the totals. */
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
  /** In kcal; it follows from the grams. */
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
/** What the editor holds. The totals follow from the meals. */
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
  /** Lists leave them out. */
  meals: content.meals.optional(),
  ...envelope,
})
export type NutritionPlan = Shape<typeof nutritionPlanShape>

/** A client's own copy, which no change of the library reaches. Its meals stand in `nutrition.meals` of the client. */
export const clientPlanShape = z.looseObject({
  _id: id,
  ...others,
  /** The first copy of a plan of the library has that plan's id; a further one keeps it here. */
  libraryPlanId: id.optional(),
  /** Unless it is false, the client sees the plan. */
  userVisibility: z.boolean().nullish(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})
export type ClientPlan = Shape<typeof clientPlanShape>

/** By the ids of the plans. They travel only where they are shown. */
export const mealsByPlan = z.record(id, content.meals)

/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = added(planContent)

export const methods = {
  /** Both store the plan where the owner's settings want it: the answer tells where. */
  addNutritionPlan: method('team', [planContent], saved),
  updateNutritionPlan: method('team', [planContent, idOf('NutritionPlans'), start], saved),
  /** Changes what still waits. */
  updateNutritionPlanToValidate: method('team', [planContent, idOf('ItemsToValidate'), start], done),
  validateNutritionPlan: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeNutritionPlan: method('team', [idOf('NutritionPlans'), versionRead], done),
  /** Gives the id of a copy, or false when the caller has one of that name already. */
  duplicateNutritionPlan: method('team', [idOf('NutritionPlans')], z.union([id, z.literal(false)])),

  /** Gives a client what was written for that client, perhaps from a plan of the library, and tells its id. */
  addNutritionPlanToClient: method(
    'team',
    [planContent, idOf('Clients'), idOf('NutritionPlans').optional()],
    id,
  ),
  /** Changes the client's own copy. */
  updateNutritionPlanOfClient: method('team', [planContent, idOf('Clients'), mentioned, start], done),
  /** Whether the client sees the plan, and the days for which it is planned. */
  updateNutPlanVisibility: method('team', [idOf('Clients'), mentioned, z.boolean()], done),
  /** Takes one copy from the client, with the days to come for which it is planned. */
  removeNutritionPlanToClient: method('team', [idOf('Clients'), mentioned], done),
}

export const publications = {
  /** Without a page only the names, with the energy. */
  allNutritionPlans: listOf('NutritionPlans'),
  nutritionPlanById: publication('team', [idOf('NutritionPlans')], ['NutritionPlans']),
  /** The meals of a client's own plans; of those that the client may not see yet, for the team alone. */
  mealsOfClient: publication('signedIn', [idOf('Clients')], ['Clients']),
}
