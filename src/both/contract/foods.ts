import { z } from 'zod'
import { addedLater, done, idOf, list, method, publication, text, type Shape } from './define'
import { LONGEST_LIST } from './lists'
import { itemFields, inOneLanguage, localText, saved, versionRead } from './library'

export const FOOD_TYPES = ['generic', 'specific', 'supplement'] as const
const type = z.enum(FOOD_TYPES)
export type FoodType = (typeof FOOD_TYPES)[number]

/** A number, or a text in older documents. Use `amountOf` of `@/both/nutrition` to read the value. */
const amount = z.union([z.number(), z.string()])
/**
 * A measure such as a spoon, with its weight in grams. For a generic food: another food, with the weight that replaces
 * 100 g of the generic food.
 */
const portion = z.object({ optionName: z.string(), optionValue: amount })
export type FoodPortion = Shape<typeof portion>

export const foodShape = z.looseObject({
  _id: idOf('Food'),
  name: localText,
  /** All values are for 100 g of the food: `energy` in kcal, the nutrients in grams. */
  energy: amount,
  fat: amount,
  carbs: amount,
  protein: amount,
  fiber: amount.optional(),
  type,
  /** The portions for each language, and as `default`. Older foods have a single list for all languages. */
  options: z.union([z.array(portion), z.record(z.string(), z.array(portion))]).optional(),
  /** The address of a page about the food. */
  urlAlimento: z.string().optional(),
  ...itemFields,
})
export type Food = Shape<typeof foodShape>

/** A number as typed, with a decimal point. */
const typed = text(20)
const name = inOneLanguage(text(200))
const portions = addedLater(
  inOneLanguage(list(z.object({ optionName: text(200), optionValue: typed }), 100)),
  {
    default: [],
  },
)

/**
 * The content of a food as separate arguments: name, energy, fat, carbohydrates, protein, fiber, type, replacements,
 * measures and link. The type decides whether the replacements or the measures are stored.
 */
const content = [name, typed, typed, typed, typed, typed, type, portions, portions, text(2000)] as const
const whole = z.tuple([...content])
export type FoodContent = z.input<typeof whole>
/** The food as it was when the user began to edit it. Needed to merge changes by other users. */
const start = addedLater(whole)

/** Searches the foods that a team may use. */
const search = z.object({
  search: text(200),
  type: type.optional(),
  /** Only foods that the caller (`me`) or the caller's team has created. */
  by: z.enum(['me', 'team']).optional(),
  sort: z
    .object({
      field: z.enum(['name', 'energy', 'protein', 'carbs', 'fat', 'fiber', 'ownerName', 'createdAt']),
      descending: z.boolean(),
    })
    .optional(),
  skip: z.int().min(0).optional(),
  limit: z.int().min(0).max(1000),
  /** The language of the user, in which names are searched. */
  language: text(10).optional(),
})
export type FoodSearch = z.input<typeof search>

export const methods = {
  /** Both methods save the food in the library or, if the owner has to approve it, submit it for approval. */
  addFood: method('team', [...content], saved),
  addFoodToValidate: method('team', [...content], saved),
  updateFood: method('team', [idOf('Food'), ...content, start], saved),
  updateFoodReturnValidation: method('team', [idOf('Food'), ...content, start], saved),
  /** Changes a food that waits for approval. */
  updateFoodToValidate: method('team', [idOf('ItemsToValidate'), ...content, start], done),
  validateFood: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeFood: method('team', [idOf('Food'), versionRead], done),
}

export const publications = {
  /** One page of the foods that match the search. Default order: by name. */
  allFood: publication(
    'team',
    [addedLater(search, { search: '', limit: LONGEST_LIST })],
    ['Food'],
    ['allFoodCount'],
  ),
  foodsById: publication('team', [list(idOf('Food'), 500)], ['Food']),
}
