import { z } from 'zod'
import { added, done, idOf, list, method, publication, text, type Shape } from './define'
import { envelope, saved, versionRead } from './library'

export const recipeShape = z.looseObject({
  _id: idOf('Recipes'),
  name: z.string(),
  description: z.string().optional(),
  /** In lower case. */
  tags: z.array(z.string()).optional(),
  /** A video's address; a recipe has this, or pictures, or neither. */
  url: z.union([z.string(), z.literal(false)]).optional(),
  /** Up to three. */
  images: z.union([z.array(z.string()), z.literal(false)]).optional(),
  ...envelope,
})
export type Recipe = Shape<typeof recipeShape>

const tags = list(text(100), 100)
/** Whoever knows a file's id may read the file. */
const fileId = text(64)
const recipe = z.object({
  name: text(200),
  description: text(),
  tags,
  url: z.union([text(2000), z.literal(false)]),
  images: z.union([list(fileId, 3), z.literal(false)]),
})
export type RecipeContent = Shape<typeof recipe>
/** What the edit began with: of that, what is sent unchanged stays as others may have made it meanwhile. */
const start = added(recipe)

export const methods = {
  /** Both store the recipe where the owner's settings want it: the answer tells where. */
  addRecipePrivate: method('team', [recipe], saved),
  addRecipeToValidate: method('team', [recipe], saved),
  updateRecipe: method('team', [recipe, idOf('Recipes'), start], saved),
  updateRecipeReturnValidation: method('team', [recipe, idOf('Recipes'), start], saved),
  /** Changes what still waits. */
  updateRecipeToValidate: method('team', [recipe, idOf('ItemsToValidate'), start], done),
  validateRecipe: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeRecipe: method('team', [idOf('Recipes'), versionRead], done),
  /** Of all recipes that the caller may read. */
  allRecipeTags: method(['client', 'team'], [], z.array(z.string())),
}

export const publications = {
  /**
   * What the name holds, whether the platform's are wanted too, how many at most, and the tags: one of them, or all.
   * They come by their names, with their pictures.
   */
  allRecipes: publication(
    'team',
    [
      text(200),
      z.boolean(),
      z.int().min(0).max(5000),
      z.union([z.object({ $in: tags }), z.object({ $all: tags })]).optional(),
    ],
    ['Recipes', 'Images'],
    ['totalRecords'],
  ),
  /** With their pictures, also for clients, whose plans hold them. */
  recipesById: publication('signedIn', [list(idOf('Recipes'), 500)], ['Recipes', 'Images']),
  /** Names alone, to choose from. */
  recipeNames: publication('team', [], ['Recipes']),
  /** Pictures of recipes that the caller may read. */
  recipesImagesById: publication('team', [list(idOf('Images'), 10)], ['Images']),
  /**
   * The recipe book of the signed-in client: what the name holds, how many at most, and one of which tags. They come
   * by their names, with their pictures.
   */
  recipesClient: publication(
    'client',
    [
      idOf('Users').optional(),
      text(200).nullish(),
      z.int().min(0).max(5000).optional(),
      z.object({ $in: tags }).optional(),
    ],
    ['Recipes', 'Images'],
    ['recipesClientAllCount'],
  ),
}
