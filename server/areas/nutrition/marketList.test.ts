import { afterAll, beforeAll, expect, it } from 'vitest'
import type { FoodInMeal, Meal } from '@/both/contract/nutritionPlans'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { givePlan, setPlanVisibility } from './givenPlans'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const food = (name: string, quantity: number | string, measure?: FoodInMeal['measure']): FoodInMeal => ({
  _id: name,
  name,
  type: 'specific',
  valuesQuantity: { quantity },
  ...(measure && { measure }),
})
const meal = (mealId: number, selectedOption: number, ...options: FoodInMeal[][]): Meal => ({
  mealId,
  mealName: `${mealId}`,
  selectedOption,
  option: options.map(foodInTheMeal => ({ foodInTheMeal, recipes: [] })),
})
const give = (name: string, ...meals: Meal[]) => transaction(() => givePlan(CLIENT, { name, meals }))

it('adds up the foods of the chosen options for all days, in grams', async () => {
  const { client, owner, stranger } = server
  const cup = { name: 'Taza', value: 80 }
  const busy = give(
    'Con prisa',
    meal(1, 1, [food('Café', 10)], [food('Avena', 1.5, cup), food('Ñame', '33,3')]),
    meal(2, 0, [food('Avena ', 25), food('Canela', '')]),
  )
  const calm = give('Con calma', meal(1, 0, [food('Avena', 40, { name: 'g', value: 'grams' })]))
  const ask = (who: typeof client, days: string[]) =>
    who.call('calculateConcretePlanMarketList', CLIENT, ['', busy, calm], days)

  expect(await ask(client, ['0', '1.5', '2'])).toEqual({
    summary: [
      { plan: 'Con prisa', num_days: 1.5 },
      { plan: 'Con calma', num_days: 2 },
    ],
    food: [
      { name: 'Avena', quantity: 298 },
      { name: 'Canela', quantity: 0 },
      { name: 'Ñame', quantity: 50 },
    ],
    recipes: [],
  })
  expect(await codeOf(ask(stranger, ['0', '1', '1']))).toBe('notFound')

  // Archived clients cannot read their plans, and so must not get a market list.
  const archive = (archived: boolean) =>
    transaction(() => db.Clients.change(CLIENT, draft => (draft.subscriptionData.archived = archived)))
  const delivered = async () => {
    const ends = [
      await client.subscribe('mealsOfClient', CLIENT),
      await client.subscribe('recipesClient', db.Clients.findOne(CLIENT)!.userId!, null, 5),
    ]
    const { meals = {} } = client.documents('Clients')[0]?.nutrition ?? {}
    const found = [Object.keys(meals).length > 0, client.documents('Recipes').length > 0]
    for (const end of ends) end()
    return found
  }
  expect(await delivered()).toEqual([true, true])
  archive(true)
  expect(await codeOf(ask(client, ['0', '1', '1']))).toBe('notFound')
  expect(await delivered()).toEqual([false, false])
  expect((await ask(owner, ['0', '1', '1'])).summary).toHaveLength(2)
  archive(false)

  transaction(() => setPlanVisibility(CLIENT, busy, false))
  expect((await ask(owner, ['0', '0', '1'])).summary).toHaveLength(1)
  expect(await codeOf(ask(client, ['0', '1', '1']))).toBe('notFound')
})

it('lists a food only once if it was added in two languages, and lists the recipes', async () => {
  const known = (name: string, es: string, en: string) => ({ ...food(name, 100), names: { es, en } })
  const recipe = { public: false, removed: false }
  const [own, foreign] = transaction(() => [
    db.Recipes.insert({ ...recipe, name: 'Crema de calabaza', team: PROFESSIONAL }),
    db.Recipes.insert({ ...recipe, name: 'Ajena', team: 'another' }),
  ])
  const breakfast = meal(1, 0, [
    food('Oats', 5),
    known('Avena', 'Avena', 'Oats'),
    known('Oats', 'Avena', 'Oats'),
  ])
  const dinner = meal(2, 0, [known('Judías', 'Judías', 'Beans'), known('Alubias', 'Alubias', 'Beans')])
  const option = dinner.option.map(foods => ({ ...foods, recipes: [own!, foreign!] }))
  const planId = give('En dos idiomas', breakfast, { ...dinner, option })
  const { food: bought, recipes } = await server.client.call(
    'calculateConcretePlanMarketList',
    CLIENT,
    [planId],
    ['0.5'],
  )
  expect(bought.map(({ name, quantity }) => [name, quantity])).toEqual([
    ['Alubias', 50],
    ['Avena', 103],
    ['Judías', 50],
  ])
  expect(recipes).toEqual(['Crema de calabaza'])
})
