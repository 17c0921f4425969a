import type { Client } from '@/both/contract/clients'
import type { Recipe } from '@/both/contract/recipes'
import { mealsOf } from '../nutrition'
import { recipesIn } from '@/both/nutrition'
import type { Selector } from '@/both/selector/types'
import { webAddress } from '@/both/webAddress'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { forTeam } from '../../rights/rights'
import { visiblePlans } from '../../rights/shownPlan'
import { byName } from '../../store/byName'
import { db } from '../../store/store'
import {
  compareNames,
  inLibrary,
  inLists,
  libraryKind,
  pictureFinder,
  picturesOf,
  taggedWith,
} from '../library'

const recipes = libraryKind('Recipes', {
  waitsAs: 'recipes',
  together: ['url', 'images'],
  check(recipe) {
    if (!recipe.name.trim()) refuse('nameless')
    if (recipe.url && !webAddress(recipe.url)) refuse('notALink')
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
    const { client } = caller
    const available = client ? inRecipeBook(client) : inLists(caller, true)
    const readable = db.Recipes.find(available, { fields: { tags: 1 } })
    return [...new Set(readable.flatMap(({ tags = [] }) => tags))].sort(compareNames)
  },
})

const byRecipeName = byName<Recipe>(({ name }) => name)
const findPictures = pictureFinder('Recipes', 'recipePhoto')
const imagesOf = (found: readonly Recipe[]) => db.Images.find({ _id: { $in: picturesOf(found) } })

/**
 * Selects the recipes for a client: those of the team's library, and those in the client's plans, even if they were
 * removed from the library.
 */
function inRecipeBook(client: Client): Selector {
  if (client.subscriptionData.archived) return { _id: { $in: [] } }
  const team = client.subscriptionData.professionalId
  const named = new Set(visiblePlans(client).flatMap(({ _id }) => recipesIn(mealsOf(client._id, _id))))
  return { $or: [inLibrary(team), { _id: { $in: [...named] }, $or: [{ team }, { public: true }] }] }
}

const CONTENT = { fields: { name: 1, description: 1, tags: 1, url: 1, images: 1 } } as const

export const publications = definePublications({
  allRecipes: (caller, search, shared, limit, filter) =>
    forTeam(caller, () => {
      const [logic, tags] =
        filter && '$all' in filter ? (['and', filter.$all] as const) : (['or', filter?.$in ?? []] as const)
      const isTagged = taggedWith(tags, logic)
      const { found, count } = byRecipeName(db.Recipes.find(inLists(caller, shared)), {
        search,
        limit,
        matches: recipe => isTagged(recipe.tags),
      })
      return { Recipes: found, Images: imagesOf(found), counts: { totalRecords: count } }
    }),
  /** Finds recipes by their ids, even if they were removed from the library, because plans still show them. */
  recipesById({ teamId, role, client }, ids) {
    if (!teamId || client?.subscriptionData.archived) return {}
    const available = { _id: { $in: ids }, $or: [{ team: teamId }, { public: true }] }
    const found = db.Recipes.find(available, role === 'client' ? CONTENT : {})
    return { Recipes: found, Images: imagesOf(found) }
  },
  recipeNames: caller =>
    forTeam(caller, () => ({ Recipes: db.Recipes.find(inLists(caller, true), { fields: { name: 1 } }) })),
  recipesImagesById: (caller, ids) => forTeam(caller, team => ({ Images: findPictures(team, ids) })),
  recipesClient({ client, userId }, requestedId, search, limit, filter) {
    if (!client || userId !== requestedId) return {}
    const isTagged = taggedWith(filter?.$in ?? [])
    const { found, count } = byRecipeName(db.Recipes.find(inRecipeBook(client), CONTENT), {
      search,
      limit,
      matches: recipe => isTagged(recipe.tags),
    })
    return { Recipes: found, Images: imagesOf(found), counts: { recipesClientAllCount: count } }
  },
})
