import { afterAll, beforeAll, expect, it } from 'vitest'
import { newPlan, toEditablePlan } from '@/both/nutrition'
import { CLIENT, clientId, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { givePlan, mealsOf } from './givenPlans'
import { giveNutrition } from './groups'
import { dayIn } from '../../time/timeZones'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const libraryPlan = () => db.NutritionPlans.findOne({ team: PROFESSIONAL, removed: { $ne: true } })!
const plansOf = (client: string) => db.Clients.findOne(client)!.nutrition?.plan ?? []
const daysOf = (client: string, nutritionPlanId: string) =>
  db.CalEventsNutrition.find({ clientId: client, nutritionPlanId, removed: { $ne: true } })

it('gives each of many clients a copy of a plan, and takes it back together with its future days', async () => {
  const { owner } = server
  const [one, other] = [clientId(1), clientId(2)]
  const { _id, name } = libraryPlan()
  const before = plansOf(one).length
  const give = (selectedClients: string[], repeatDates?: { days: string[]; daysRepeat?: string }) =>
    owner.call('assignMassiveEvents', {
      typeEvent: 'Plan nutricional',
      event: { _id },
      selectedClients,
      repeatDates,
      allClientsCheck: false,
      filterTags: [],
      assignAndOr: 'or',
    })
  const series = { days: ['2031-01-06', '2031-01-13'], daysRepeat: 'L hasta 13/01/2031' }
  await give([one, other], series)
  await give([one])
  const [first, second] = plansOf(one).slice(before)
  expect([first, second]).toMatchObject([
    { _id, name },
    { name, libraryPlanId: _id },
  ])
  expect(second!._id).not.toBe(_id)
  expect(daysOf(one, _id).map(({ day, title, daysRepeat }) => [day, title, daysRepeat])).toEqual(
    series.days.map(day => [day, name, series.daysRepeat]),
  )
  const seriesIds = [one, other].map(client => daysOf(client, _id)[0]!.repeatNutrition)
  expect(new Set(seriesIds).size).toBe(2)

  // Changes of the library do not affect the copies of clients.
  transaction(() => db.NutritionPlans.change(_id, plan => (plan.name = 'Otro nombre')))
  expect(plansOf(other).some(plan => plan.name === name)).toBe(true)

  const removal = { libraryEventId: _id, type: 'nutritionPlan' as const, date: new Date(), selectedTags: [] }
  await owner.call('removeClientCalEvents', { ...removal, clientsId: [one] })
  expect([plansOf(one).length, daysOf(one, _id).length]).toEqual([before, 0])
  expect(daysOf(other, _id)).toHaveLength(2)
})

it('takes a plan from many clients, but keeps copies that were adapted for one client', async () => {
  const { owner } = server
  const [plain, unchanged, edited, written] = [6, 7, 8, 9].map(clientId)
  const { _id, ...plan } = libraryPlan()
  const content = toEditablePlan(plan)
  const forLucia = { ...content, description: 'Solo para Lucía, sin lactosa' }
  transaction(() => givePlan(plain!, { ...plan, _id }))
  await owner.call('addNutritionPlanToClient', content, unchanged!, _id)
  await owner.call('updateNutritionPlanOfClient', content, unchanged!, _id, content)
  await owner.call('addNutritionPlanToClient', content, edited!, _id)
  await owner.call('updateNutritionPlanOfClient', forLucia, edited!, _id, content)
  await owner.call('addNutritionPlanToClient', forLucia, written!, _id)

  const item = { type: 'nutritionPlan' as const, date: new Date(), selectedTags: [] }
  const shown = { ...item, unassignId: _id, limit: 100, _selectedIds: [] }
  const end = await owner.subscribe('clientsMassiveUnasign', shown)
  const listed = owner.documents('Clients').map(client => client._id)
  end()
  const all = [plain!, unchanged!, edited!, written!]
  expect(all.map(id => listed.includes(id))).toEqual([true, true, false, false])
  await owner.call('removeClientCalEvents', { ...item, libraryEventId: _id, clientsId: all })
  expect(all.map(id => plansOf(id).some(copy => copy._id === _id))).toEqual([false, false, true, true])
  // The client already has the plan, and does not get it again when a tag with this plan is removed and added again.
  transaction(() => giveNutrition(edited!, [_id]))
  expect(plansOf(edited!).filter(copy => copy.name === plan.name)).toHaveLength(1)
})

it('plans days in the client’s time zone, and updates the plan’s name in the calendar', async () => {
  const { client, owner, stranger } = server
  await client.call('registerActivityInApp', '', 'browser', '1', 'Pacific/Auckland', -780)
  const [plan] = plansOf(clientId(0))
  const planned = { clientId: clientId(0), nutritionPlanId: plan!._id, days: ['2031-02-03'] }
  await owner.call('addEventNutritionToClient', planned)
  const { _id } = db.CalEventsNutrition.findOne({ clientId: clientId(0), day: '2031-02-03' })!
  const date = new Date('2031-02-05T11:00Z')
  const inAuckland = () => dayIn('Pacific/Auckland', db.CalEventsNutrition.findOne(_id)!.date)
  expect(inAuckland()).toBe('2031-02-03')
  await owner.call('updateEventNutriToClient', { _id, day: '2031-02-03', date }, _id)
  expect(inAuckland()).toBe('2031-02-05')
  const meals = mealsOf(clientId(0), plan!._id)
  const renamed = {
    name: 'Otro nombre',
    description: '',
    meals: [...meals],
    valuesTarget: plan!.valuesTarget!,
  }
  await owner.call('updateNutritionPlanOfClient', renamed, clientId(0), plan!._id, {
    ...renamed,
    name: plan!.name,
  })
  expect(db.CalEventsNutrition.findOne(_id)!.title).toBe('Otro nombre')
  expect(await codeOf(stranger.call('addEventNutritionToClient', planned))).toBe('notFound')
  const gone = owner.call('addEventNutritionToClient', { ...planned, nutritionPlanId: 'nothing' })
  expect(await codeOf(gone)).toBe('notFound')
})

it('hides the days of a hidden plan, and removes the future days of a plan that is taken back', async () => {
  const { owner, client, stranger } = server
  const [id, plan] = [clientId(0), plansOf(clientId(0))[0]!]
  await owner.call('addEventNutritionToClient', {
    clientId: id,
    nutritionPlanId: plan._id,
    days: ['2031-03-03', '2031-03-05'],
    daysRepeat: 'L,X hasta 05/03/2031',
  })
  const from = [new Date('2031-03-01T00:00Z'), new Date('2031-03-09T00:00Z')] as const
  await client.subscribe('calEventsNutritionScheduleClient', id, ...from)
  await client.subscribe('clientProfileByID', id)
  const seen = () => client.documents('CalEventsNutrition').length
  const ownPlans = () => JSON.stringify(client.documents('Clients')[0]!.nutrition)
  expect(seen()).toBe(2)
  expect(ownPlans()).toContain(plan.name)
  await owner.call('updateNutPlanVisibility', id, plan._id, false)
  await expect.poll(seen).toBe(0)
  await expect.poll(ownPlans).not.toContain(plan.name)
  await owner.call('updateNutPlanVisibility', id, plan._id, true)
  await expect.poll(seen).toBe(2)

  // The client must not see completed days of a removed plan, although they are still stored.
  transaction(() => {
    const event = db.CalEventsNutrition.findOne({ clientId: id, day: '2031-03-03' })!
    db.CalEventsNutrition.change(event._id, draft => (draft.completed = true))
  })
  const copy = await owner.call('addNutritionPlanToClient', newPlan('Desayuno'), id)
  expect(await codeOf(stranger.call('removeNutritionPlanToClient', id, copy))).toBe('notFound')
  await owner.call('removeNutritionPlanToClient', id, plan._id)
  const left = plansOf(id).map(({ _id }) => _id)
  expect([left.includes(plan._id), left.includes(copy)]).toEqual([false, true])
  expect([plan._id, copy].map(planId => db.ClientMeals.count({ clientId: id, planId }))).toEqual([0, 1])
  await expect.poll(seen).toBe(0)
  expect(await codeOf(owner.call('updateNutPlanVisibility', id, plan._id, true))).toBe('notFound')
})

it('reads meals that are stored within a client’s plan', async () => {
  const { owner } = server
  const { meals = [], ...plan } = libraryPlan()
  const copy = { ...plan, _id: 'withMeals', meals }
  transaction(() =>
    db.Clients.change(CLIENT, draft => (draft.nutrition = { plan: [...plansOf(CLIENT), copy] as never })),
  )
  const end = await owner.subscribe('mealsOfClient', CLIENT)
  expect(owner.documents('Clients')[0]!.nutrition!.meals!.withMeals).toHaveLength(meals.length)
  end()
})
