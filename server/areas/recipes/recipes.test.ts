import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Recipe, RecipeContent } from '@/both/contract/recipes'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { givePlan, setPlanVisibility } from '../nutrition/givenPlans'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const recipe: RecipeContent = {
  name: 'Ajoblanco',
  description: '',
  tags: [' Verano ', 'fría'],
  url: 'https://example.com/ajoblanco',
  images: false,
}

it('finds recipes by name and tags, counts all matches, and returns the tags of visible recipes', async () => {
  const { owner, collaborator } = server
  const names = async (search: string, limit: number, filter?: { $in: string[] } | { $all: string[] }) => {
    const end = await owner.subscribe('allRecipes', search, true, limit, filter)
    const found = owner.documents('Recipes').map(({ name }) => name)
    end()
    return [owner.counts.totalRecords, ...found]
  }
  expect(await names('ATUN garb', 20)).toEqual([1, 'Ensalada de garbanzos y atún'])
  expect(await names('', 1)).toEqual([25, 'Bacalao con tomate'])
  const [either] = await names('', 20, { $in: ['pescado', 'cena'] })
  expect([either, await names('', 20, { $all: ['pescado', 'cena'] })]).toEqual([
    11,
    [1, 'Salmón al horno con verduras'],
  ])

  const { _id } = await owner.call('addRecipePrivate', recipe)
  expect(await owner.call('allRecipeTags')).toEqual(expect.arrayContaining(['verano', 'fría', 'pescado']))
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, own => (own.preferences!.colab!.contentAccess = false)),
  )
  expect(await collaborator.call('allRecipeTags')).not.toContain('fría')
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, own => delete own.preferences!.colab!.contentAccess),
  )
  await owner.call('removeRecipe', _id)
  expect(await owner.call('allRecipeTags')).not.toContain('fría')
})

it('sends deleted recipes to clients of the team, but not to other teams', async () => {
  const { owner, client, stranger } = server
  const { _id } = await owner.call('addRecipePrivate', recipe)
  await owner.call('removeRecipe', _id)
  await client.subscribe('recipesById', [_id])
  await stranger.subscribe('recipesById', [_id])
  expect(client.documents('Recipes')).toMatchObject([{ name: 'Ajoblanco', tags: ['verano', 'fría'] }])
  expect(stranger.documents('Recipes')).toEqual([])
  expect(await codeOf(owner.call('updateRecipe', recipe, _id, recipe))).toBe('notFound')
})

it('shows clients the recipes of the team and of their visible plans, but not of hidden plans', async () => {
  const client = await server.connectAs('client@example.com')
  const common = { description: '', tags: ['raro'], url: false as const, images: false as const }
  const add = (name: string, more: Partial<Recipe>) =>
    db.Recipes.insert({ ...common, name, team: PROFESSIONAL, public: false, removed: true, ...more })
  const meals = (recipes: string[]) => [
    { mealId: 1, mealName: 'Cena', selectedOption: 0, option: [{ foodInTheMeal: [], recipes }] },
  ]
  transaction(() => {
    const ids = [
      add('Borrada', {}),
      add('De todos', { team: 'another', public: true, removed: false }),
      add('De otros', { team: 'another', removed: false }),
    ]
    givePlan(CLIENT, { name: 'A la vista', meals: meals(ids) })
    setPlanVisibility(
      CLIENT,
      givePlan(CLIENT, { name: 'Oculto', meals: meals([add('Del oculto', {})]) }),
      false,
    )
    add('Raciones', { removed: false })
  })
  const { userId } = db.Clients.findOne(CLIENT)!
  const find = async (search: string | null, limit?: number, tags?: string[]) => {
    const end = await client.subscribe('recipesClient', userId, search, limit, tags && { $in: tags })
    const names = client.documents('Recipes').map(({ name }) => name)
    end()
    return [client.counts.recipesClientAllCount, ...names]
  }
  expect(await find('', 20, ['raro'])).toEqual([3, 'Borrada', 'De todos', 'Raciones'])
  expect(await find('racion', 20, ['raro', 'cena'])).toEqual([1, 'Raciones'])
  const [all, ...first] = await find(null, 1)
  expect([Number(all) > 15, first.length]).toEqual([true, 1])
  expect(await client.call('allRecipeTags')).toContain('raro')
})

it.each([
  [{ name: ' ' }, 'nameless'],
  [{ url: 'javascript:alert(1)' }, 'notALink'],
])('refuses a recipe with %o', async (wrong, code) => {
  expect(await codeOf(server.owner.call('addRecipePrivate', { ...recipe, ...wrong }))).toBe(code)
})

it('accepts pictures of recipes, and refuses pictures that the caller may not see', async () => {
  const { owner, stranger } = server
  const withPicture = (type: string) => ({
    ...recipe,
    url: false as const,
    images: [db.Images.findOne({ 'meta.type': type })!._id],
  })
  const { _id } = await owner.call('addRecipePrivate', withPicture('recipePhoto'))
  expect(
    await codeOf(owner.call('updateRecipe', withPicture('bodyPhoto'), _id, withPicture('recipePhoto'))),
  ).toBe('notFound')
  expect(await codeOf(stranger.call('addRecipePrivate', withPicture('bodyPhoto')))).toBe('notFound')
})
