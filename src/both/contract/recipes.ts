import { z } from 'zod'
import { addedLater, done, idOf, list, method, publication, text, type Shape } from './define'
import { itemFields, saved, versionRead } from './library'

export const recipeShape = z.looseObject({
  _id: idOf('Recipes'),
  name: z.string(),
  description: z.string().optional(),
  /** The tags are in lower case. */
  tags: z.array(z.string()).optional(),
  /** The address of a video. A recipe has either a video, or pictures, or neither. */
  url: z.union([z.string(), z.literal(false)]).optional(),
  /** The ids of up to three pictures. */
  images: z.union([z.array(z.string()), z.literal(false)]).optional(),
  ...itemFields,
})
export type Recipe = Shape<typeof recipeShape>

const tags = list(text(100), 100)
/** The id of a picture. Everybody who knows the id may see the picture. */
const fileId = text(64)
const recipe = z.object({
  name: text(200),
  description: text(),
  tags,
  url: z.union([text(2000), z.literal(false)]),
  images: z.union([list(fileId, 3), z.literal(false)]),
})
export type RecipeContent = Shape<typeof recipe>
/** The recipe as it was when the user began to edit it. Needed to merge changes by other users. */
const start = addedLater(recipe)

export const methods = {
  /** Both methods save the recipe in the library or, if the owner has to approve it, submit it for approval. */
  addRecipePrivate: method('team', [recipe], saved),
  addRecipeToValidate: method('team', [recipe], saved),
  updateRecipe: method('team', [recipe, idOf('Recipes'), start], saved),
  updateRecipeReturnValidation: method('team', [recipe, idOf('Recipes'), start], saved),
  /** Changes a recipe that waits for approval. */
  updateRecipeToValidate: method('team', [recipe, idOf('ItemsToValidate'), start], done),
  validateRecipe: method('owner', [idOf('ItemsToValidate'), versionRead], done),
  removeRecipe: method('team', [idOf('Recipes'), versionRead], done),
  /** Returns the tags of all recipes that the caller may read. */
  allRecipeTags: method(['client', 'team'], [], z.array(z.string())),
}

export const publications = {
  /**
   * The recipes of the library, sorted by name, with their pictures. Arguments: a part of the name, whether to include
   * the platform's recipes, the maximum number, and the tags. A recipe needs one (`$in`) or all of them (`$all`).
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
  /** Recipes with their pictures. Clients can subscribe, too, because their nutrition plans contain recipes. */
  recipesById: publication('signedIn', [list(idOf('Recipes'), 500)], ['Recipes', 'Images']),
  /** The names of all recipes, for fields in which a recipe is chosen. */
  recipeNames: publication('team', [], ['Recipes']),
  /** Pictures of recipes that the caller may read. */
  recipesImagesById: publication('team', [list(idOf('Images'), 10)], ['Images']),
  /**
   * The recipes for the signed-in client, sorted by name, with their pictures. Arguments: the user, a part of the name,
   * the maximum number, and the tags, of which a recipe needs one.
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
