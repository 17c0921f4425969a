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

/** A number, or a text as typed. Use `amountOf` of `@/both/nutrition` to read the value. */
const amount = z.union([z.number(), text(40)])
const name = text(500)

const measures = list(z.object({ optionName: name, optionValue: amount }), 100)

/** A food in a meal, with its quantity. The data of the food are copied when the user adds the food to the meal. */
const foodInMeal = z.object({
  /** The id of the food, or another id if the option contains the food twice. */
  _id: referenceId,
  name,
  /** The name of the food in each language. Missing if there is only one name. */
  names: z.record(text(20), name).optional(),
  type: z.enum(['generic', 'specific', 'supplement']),
  /** In kcal for 100 g. The nutrients below are in grams for 100 g. */
  energy: amount.optional(),
  fat: amount.optional(),
  carbs: amount.optional(),
  protein: amount.optional(),
  fiber: amount.optional(),
  /** Measures such as a spoon, by language. For a generic food: other foods that can replace it. */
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
  /** The id of the option. Missing in older plans: `withOptionIds` derives it from the position. */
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
  /** The index of the selected option, which is shown and included in the totals. */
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
  /** Missing in lists of nutrition plans. */
  meals: content.meals.optional(),
  ...itemFields,
})
export type NutritionPlan = Shape<typeof nutritionPlanShape>

/**
 * A client's own copy of a nutrition plan. Changes in the library do not affect it. Its meals are stored separately:
 * see `mealsByPlan`.
 */
export const clientPlanShape = z.looseObject({
  _id: id,
  ...others,
  /**
   * The id of the plan in the library. Missing in the client's first copy of a plan, whose `_id` is the id of the
   * library plan.
   */
  libraryPlanId: id.optional(),
  /** false: the client does not see the plan. */
  userVisibility: z.boolean().nullish(),
  createdAt: moment.optional(),
  updatedAt: moment.optional(),
})
export type ClientPlan = Shape<typeof clientPlanShape>

/** The meals of a client's plans, by the id of the plan. Only sent to screens that show them. */
export const mealsByPlan = z.record(id, content.meals)

/** The plan as it was when the user began to edit it. Needed to merge changes by other users. */
const start = addedLater(planContent)

export const methods = {
  /** Saves the plan in the library or, if the owner has to approve it, submits it for approval. */
  addNutritionPlan: method('team', [planContent], saved),
  updateNutritionPlan: method('team', [planContent, idOf('NutritionPlans'), start], saved),
  /** Changes a nutrition plan that waits for approval. */
  updateNutritionPlanToValidate: method('team', [planContent, idOf('ItemsToValidate'), start], done),
  validateNutritionPlan: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeNutritionPlan: method('team', [idOf('NutritionPlans'), versionRead], done),
  /**
   * Copies a plan of the library. Returns the id of the copy, or false if the caller already has a copy with the same
   * name.
   */
  duplicateNutritionPlan: method('team', [idOf('NutritionPlans')], z.union([id, z.literal(false)])),

  /**
   * Gives a client a copy of a plan, and returns the id of the copy. The last argument is the id of the library plan,
   * if there is one.
   */
  addNutritionPlanToClient: method(
    'team',
    [planContent, idOf('Clients'), idOf('NutritionPlans').optional()],
    id,
  ),
  /** Changes the client's own copy of a plan. */
  updateNutritionPlanOfClient: method('team', [planContent, idOf('Clients'), referenceId, start], done),
  /** Shows or hides a plan for the client, also on the calendar. */
  updateNutPlanVisibility: method('team', [idOf('Clients'), referenceId, z.boolean()], done),
  /** Deletes a client's copy of a plan, and removes it from the future days of the calendar. */
  removeNutritionPlanToClient: method('team', [idOf('Clients'), referenceId], done),
}

export const publications = {
  /** One page of the plans in the library. Without an argument, all plans, but only their names and their energy. */
  allNutritionPlans: listOf('NutritionPlans'),
  nutritionPlanById: publication('team', [idOf('NutritionPlans')], ['NutritionPlans']),
  /** The meals of a client's own plans. Clients do not get the meals of hidden plans. */
  mealsOfClient: publication('signedIn', [idOf('Clients')], ['Clients']),
}
