import { afterAll, beforeAll, expect, it } from 'vitest'
import type { FoodInMeal, Meal, MealOption, NutritionPlan, PlanContent } from '@/both/contract/nutritionPlans'
import { copy } from '@/both/frozen'
import { toEditablePlan, totalsOf } from '@/both/nutrition'
import { CLIENT, COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { mealsOf, plansOf } from './givenPlans'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const stored = (id: string) => db.NutritionPlans.findOne(id)!
const contentOf = (plan: NutritionPlan): PlanContent => {
  const { name, description = '', meals = [], valuesTarget } = copy(plan)
  return { name, description, meals: [...meals], valuesTarget: valuesTarget! }
}
const planOfClient = (planId: string) =>
  plansOf(db.Clients.findOne(CLIENT)!).find(({ _id }) => _id === planId)!

it('calculates the totals from the meals, and removes recipes of other teams', async () => {
  const { owner } = server
  const recipe = { name: 'Crema', public: false, removed: false }
  const [own, foreign] = transaction(() => [
    db.Recipes.insert({ ...recipe, team: PROFESSIONAL }),
    db.Recipes.insert({ ...recipe, team: 'another' }),
  ])
  const plan = contentOf(stored('sampleNutritionRest'))
  const [first, ...others] = plan.meals
  const [option] = first!.option
  const foodInTheMeal = option!.foodInTheMeal.map((food, at) => {
    const { energy: _, ...values } = food.valuesQuantity
    // The first food has no value for its energy. The total must still contain the energy of the other foods.
    return at ? food : { ...food, valuesQuantity: values }
  })
  const changed = { ...first!, option: [{ foodInTheMeal, recipes: [own!, foreign!, ''] }] }
  const { _id } = await owner.call('addNutritionPlan', {
    ...plan,
    name: 'Propio',
    meals: [changed, ...others],
  })
  const before = Number(stored('sampleNutritionRest').valuesPlan!.currentEnergy)
  const { energy } = option!.foodInTheMeal[0]!.valuesQuantity
  expect(Number(stored(_id).valuesPlan!.currentEnergy)).toBeCloseTo(before - Number(energy))
  expect(stored(_id).meals![0]!.option[0]!.recipes).toEqual([own])
  expect(stored(_id)).toMatchObject({ owner: PROFESSIONAL, team: PROFESSIONAL, public: false })
})

it('keeps edits of library plans separate from edits of clients’ copies', async () => {
  const { owner, client, stranger } = server
  const planId = 'sampleNutrition'
  const [library, ofClient] = [contentOf(stored(planId)), planOfClient(planId)]
  const start = contentOf({ ...ofClient, meals: mealsOf(CLIENT, planId) } as never)
  const own = { ...start, meals: start.meals.slice(0, 2) }
  await owner.call('updateNutritionPlanOfClient', own, CLIENT, planId, start)
  await owner.call('updateNutritionPlan', { ...library, name: 'Otro nombre' }, planId, library)
  expect([planOfClient(planId).name, mealsOf(CLIENT, planId).length]).toEqual([ofClient.name, 2])
  expect([stored(planId).name, stored(planId).meals!.length]).toEqual(['Otro nombre', library.meals.length])

  // A colleague may remove the plan from the library while it is being adapted for a client.
  await owner.call('removeNutritionPlan', planId)
  const adapted = { ...library, name: 'Fin de semana' }
  const second = await owner.call('addNutritionPlanToClient', adapted, CLIENT, planId)
  expect(planOfClient(second)).toMatchObject({ name: 'Fin de semana', libraryPlanId: planId })
  const outcomes = [
    client.call('updateNutritionPlanOfClient', own, CLIENT, planId, start),
    stranger.call('updateNutritionPlanOfClient', own, CLIENT, planId, start),
    owner.call('updateNutritionPlanOfClient', own, CLIENT, 'nothing', start),
    owner.call('updateNutritionPlan', library, 'sampleNutritionShared', library),
  ]
  expect(await Promise.all(outcomes.map(codeOf))).toEqual([
    'notAllowed',
    'notFound',
    'notFound',
    'notAllowed',
  ])
})

it('merges edits of different meals by two users', async () => {
  const { owner } = server
  const start = contentOf(stored('sampleNutritionColleague'))
  const rename = (at: number, mealName: string) => ({
    ...start,
    meals: start.meals.with(at, { ...start.meals[at]!, mealName }),
  })
  await owner.call('updateNutritionPlan', rename(0, 'Al levantarse'), 'sampleNutritionColleague', start)
  await owner.call('updateNutritionPlan', rename(1, 'A las once'), 'sampleNutritionColleague', start)
  const names = stored('sampleNutritionColleague').meals!.map(({ mealName }) => mealName)
  expect(names.slice(0, 2)).toEqual(['Al levantarse', 'A las once'])
})

it('edits the right option of a meal if another option was removed meanwhile', async () => {
  const { owner } = server
  const { meals } = stored('sampleNutrition')
  const start = { ...toEditablePlan({ meals }), name: 'Con opciones' }
  const { _id } = await owner.call('addNutritionPlan', start)
  const at = start.meals.findIndex(({ option }) => option.length > 2)
  const edit = (change: (meal: Meal & { option: MealOption[] }) => unknown) => {
    const edited = copy(start)
    change(edited.meals[at]! as never)
    return edited
  }
  const [, second, third] = start.meals[at]!.option
  const withoutFood = edit(({ option }) => option[1]!.foodInTheMeal.pop())
  const shorter = edit(meal => Object.assign(meal, { option: meal.option.slice(1), selectedOption: 1 }))
  const merged = { ...second!, foodInTheMeal: second!.foodInTheMeal.slice(0, -1) }
  for (const edits of [
    [withoutFood, shorter],
    [shorter, withoutFood],
  ]) {
    transaction(() => db.NutritionPlans.change(_id, plan => (plan.meals = meals)))
    for (const edited of edits) await owner.call('updateNutritionPlan', edited, _id, start)
    expect(stored(_id).meals![at]).toMatchObject({ option: [merged, third], selectedOption: 1 })
  }
})

it('edits plans in the older format, in the library and of a client', async () => {
  const { owner } = server
  const asBefore = (meals: readonly Meal[]) =>
    copy(meals).map(({ option, selectedOption: _, ...meal }) => ({
      ...meal,
      foodInTheMeal: option[0]!.foodInTheMeal,
    })) as unknown as Meal[]
  const libraryId = 'sampleNutritionRest'
  const [copyId] = plansOf(db.Clients.findOne(CLIENT)!).map(({ _id }) => _id)
  transaction(() => {
    db.NutritionPlans.change(libraryId, plan => (plan.meals = asBefore(plan.meals!)))
    const { _id } = db.ClientMeals.findOne({ clientId: CLIENT, planId: copyId })!
    db.ClientMeals.change(_id, plan => (plan.meals = asBefore(plan.meals)))
  })
  const less = (start: PlanContent) => {
    const [first, ...others] = copy(start.meals)
    first!.option[0]!.foodInTheMeal.pop()
    return { ...start, meals: [first!, ...others] }
  }
  const library = toEditablePlan(stored(libraryId))
  await owner.call('updateNutritionPlan', less(library), libraryId, library)
  expect(stored(libraryId).meals).toEqual(less(library).meals)
  const own = toEditablePlan({ ...planOfClient(copyId!), meals: [...mealsOf(CLIENT, copyId!)] })
  await owner.call('updateNutritionPlanOfClient', less(own), CLIENT, copyId!, own)
  expect(mealsOf(CLIENT, copyId!)).toEqual(less(own).meals)
})

it('merges an edit by the owner with a change that waits for approval, and stores conflicts', async () => {
  const { owner, collaborator } = server
  const _id = 'sampleNutritionColleague'
  const needApproval = (validateContent: boolean) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) =>
        Object.assign(preferences!.colab!, { validateContent }),
      ),
    )
  needApproval(true)
  const start = toEditablePlan(stored(_id))
  const edit = (name: string, change: (foods: FoodInMeal[]) => unknown) => {
    const edited = { ...copy(start), name }
    change(edited.meals[0]!.option[0]!.foodInTheMeal)
    return edited
  }
  const theirs = edit('Del equipo', foods => (foods[0]!.valuesQuantity = { quantity: 1, energy: 1 }))
  await collaborator.call('updateNutritionPlan', theirs, _id, start)
  const mine = edit('Del dueño', foods => foods.pop())
  await owner.call('updateNutritionPlan', mine, _id, start)
  const waiting = db.ItemsToValidate.findOne(_id)!
  expect(waiting.clashes).toEqual([['name']])
  await owner.call('validateNutritionPlan', _id, waiting.handedInAt)
  needApproval(false)
  const { name, meals, valuesPlan } = stored(_id)
  const [first, ...others] = mine.meals[0]!.option[0]!.foodInTheMeal
  const merged = [{ ...first!, valuesQuantity: { quantity: 1, energy: 1 } }, ...others]
  expect([name, meals![0]!.option[0]!.foodInTheMeal]).toEqual(['Del equipo', merged])
  expect(valuesPlan).toEqual(totalsOf(meals!))
  expect(stored(_id)).not.toHaveProperty('clashes')
})

it('requires approval for plans in the library, but not for plans of a client', async () => {
  const { owner, collaborator } = server
  transaction(() => {
    db.Professionals.change(PROFESSIONAL, ({ preferences }) => (preferences!.colab!.validateContent = true))
    db.Clients.change(CLIENT, client => (client.subscriptionData.collaboratorId = [...COLLABORATORS]))
  })
  const plan = { ...contentOf(stored('sampleNutritionColleague')), name: 'Para aprobar' }
  const planId = await collaborator.call('addNutritionPlanToClient', plan, CLIENT)
  expect(planOfClient(planId).name).toBe('Para aprobar')
  const { _id, waits } = await collaborator.call('addNutritionPlan', plan)
  expect([waits, stored(_id)]).toEqual([true, undefined])
  const { handedInAt } = db.ItemsToValidate.findOne(_id)!
  await owner.call('updateNutritionPlanToValidate', { ...plan, name: 'Aprobado' }, _id, plan)
  await owner.call('validateNutritionPlan', _id, handedInAt)
  expect(stored(_id)).toMatchObject({ name: 'Aprobado', owner: COLLABORATORS[0] })
})

it('sends clients only the meals of visible plans', async () => {
  const plans = plansOf(db.Clients.findOne(CLIENT)!)
  const hidden = plans.find(({ userVisibility }) => userVisibility === false)!
  const seenBy = async (who: typeof server.client) => {
    await who.subscribe('mealsOfClient', CLIENT)
    return Object.keys(who.documents('Clients')[0]!.nutrition.meals)
  }
  expect(await seenBy(server.owner)).toContain(hidden._id)
  expect(await seenBy(server.client)).not.toContain(hidden._id)
})

it('copies a plan only once for each team member, until the copy is deleted', async () => {
  const { owner, collaborator } = server
  const planId = 'sampleNutritionShared'
  const copied = await owner.call('duplicateNutritionPlan', planId)
  const { name, meals } = stored(planId)
  expect(stored(String(copied))).toMatchObject({
    name: `${name} - copia`,
    meals,
    team: PROFESSIONAL,
    public: false,
  })
  expect(await owner.call('duplicateNutritionPlan', planId)).toBe(false)
  expect(await collaborator.call('duplicateNutritionPlan', planId)).not.toBe(false)
  await owner.call('removeNutritionPlan', String(copied))
  expect(await owner.call('duplicateNutritionPlan', planId)).not.toBe(false)
})
