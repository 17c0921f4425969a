import type { Recipe } from '@/both/contract/recipes'
import { webAddress } from '@/both/webAddress'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { forTeam, teamOf } from '../../connection/rights'
import { byName } from '../../store/byName'
import { db } from '../../store/store'
import {
  allPicturesOf,
  compareNames,
  inLibrary,
  inLists,
  libraryKind,
  picturesOf,
  taggedWith,
} from '../library'

const recipes = libraryKind('Recipes', {
  waitsAs: 'recipes',
  together: ['url', 'images'],
  check(recipe) {
    if (!recipe.name.trim()) refuse('nameless', 'Falta un nombre.')
    if (recipe.url && !webAddress(recipe.url)) refuse('notALink', 'Esto no es un enlace.')
    const tags = new Set(recipe.tags?.map(tag => tag.trim().toLowerCase()))
    recipe.tags = [...tags].filter(Boolean)
  },
})

export const methods = defineMethods({
  addRecipePrivate: recipes.add,
  addRecipeToValidate: recipes.add,
  updateRecipe: recipes.update,
  updateRecipeReturnValidation: recipes.update,
  updateRecipeToValidate: recipes.updateWaiting,
  validateRecipe: recipes.approve,
  removeRecipe: recipes.remove,
  allRecipeTags(caller) {
    const readable = db.Recipes.find(inLibrary(teamOf(caller), true), { fields: { tags: 1 } })
    return [...new Set(readable.flatMap(({ tags = [] }) => tags))].sort(compareNames)
  },
})

const byRecipeName = byName<Recipe>(({ name }) => name)
const allPictures = allPicturesOf('Recipes', 'recipePhoto')
const imagesOf = (found: readonly Recipe[]) => db.Images.find({ _id: { $in: picturesOf(found) } })

const CONTENT = { fields: { name: 1, description: 1, tags: 1, url: 1, images: 1 } } as const

export const publications = definePublications({
  allRecipes: (caller, search, shared, limit, filter) =>
    forTeam(caller, () => {
      const [logic, tags] =
        filter && '$all' in filter ? (['and', filter.$all] as const) : (['or', filter?.$in ?? []] as const)
      const isTagged = taggedWith(tags, logic)
      const { found, count } = byRecipeName(db.Recipes.find(inLists(caller, shared)), {
        ...{ search, limit },
        matches: recipe => isTagged(recipe.tags),
      })
      return { Recipes: found, Images: imagesOf(found), counts: { totalRecords: count } }
    }),
  /** Plans go on showing what has left the library. */
  recipesById({ teamId, role }, ids) {
    if (!teamId) return {}
    const available = { _id: { $in: ids }, $or: [{ team: teamId }, { public: true }] }
    const found = db.Recipes.find(available, role === 'client' ? CONTENT : {})
    return { Recipes: found, Images: imagesOf(found) }
  },
  allRecipesImages: ({ teamId }) => (teamId ? { Images: allPictures(teamId) } : {}),
})
