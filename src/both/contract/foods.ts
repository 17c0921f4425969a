import { z } from 'zod'
import { added, done, idOf, list, method, publication, text, type Shape } from './define'
import { LONGEST_LIST } from './lists'
import { envelope, inOneLanguage, localText, saved, versionRead } from './library'

export const FOOD_TYPES = ['generic', 'specific', 'supplement'] as const
const type = z.enum(FOOD_TYPES)
export type FoodType = (typeof FOOD_TYPES)[number]

/** A number, in older documents also as text: `amountOf` of `@/both/foods` reads both. */
const amount = z.union([z.number(), z.string()])
/** Of a generic food, what replaces 100 g of it; of the others, a household measure. The value is in grams. */
const portion = z.object({ optionName: z.string(), optionValue: amount })
export type FoodPortion = Shape<typeof portion>

export const foodShape = z.looseObject({
  _id: idOf('Food'),
  name: localText,
  /** In kcal, and the others in grams: for 100 g of the food. */
  energy: amount,
  fat: amount,
  carbs: amount,
  protein: amount,
  fiber: amount.optional(),
  type,
  /** One list for each language and `default`; older documents have one for all. */
  options: z.union([z.array(portion), z.record(z.string(), z.array(portion))]).optional(),
  /** A page about the food. */
  urlAlimento: z.string().optional(),
  ...envelope,
})
export type Food = Shape<typeof foodShape>

/** As typed, with a decimal point. */
const typed = text(20)
const name = inOneLanguage(text(200))
const portions = added(inOneLanguage(list(z.object({ optionName: text(200), optionValue: typed }), 100)), {
  default: [],
})

/**
 * The name, then energy, fat, carbohydrates, protein and fibre, the type, the equivalences and the measures, of which
 * the type tells what is kept, and the link.
 */
const content = [name, typed, typed, typed, typed, typed, type, portions, portions, text(2000)] as const
const whole = z.tuple([...content])
export type FoodContent = z.input<typeof whole>
/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = added(whole)

/** What is looked for in the foods that a team may use. */
const search = z.object({
  search: text(200),
  type: type.optional(),
  /** Only those that the caller has written, or that somebody of the team has. */
  by: z.enum(['me', 'team']).optional(),
  sort: z
    .object({
      field: z.enum(['name', 'energy', 'protein', 'carbs', 'fat', 'fiber', 'ownerName', 'createdAt']),
      descending: z.boolean(),
    })
    .optional(),
  skip: z.int().min(0).optional(),
  limit: z.int().min(0).max(1000),
  /** The reader's: names are searched in it. */
  language: text(10).optional(),
})
export type FoodSearch = z.input<typeof search>

export const methods = {
  /** Both store the food where the owner's settings want it: the answer tells where. */
  addFood: method('team', [...content], saved),
  addFoodToValidate: method('team', [...content], saved),
  updateFood: method('team', [idOf('Food'), ...content, start], saved),
  updateFoodReturnValidation: method('team', [idOf('Food'), ...content, start], saved),
  /** Changes what still waits. */
  updateFoodToValidate: method('team', [idOf('ItemsToValidate'), ...content, start], done),
  validateFood: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeFood: method('team', [idOf('Food'), versionRead], done),
}

export const publications = {
  /** One page of the foods that match, by their names unless told otherwise. */
  allFood: publication(
    'team',
    [added(search, { search: '', limit: LONGEST_LIST })],
    ['Food'],
    ['allFoodCount'],
  ),
  foodsById: publication('team', [list(idOf('Food'), 500)], ['Food']),
}
