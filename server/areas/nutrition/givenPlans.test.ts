import { afterAll, beforeAll, expect, it } from 'vitest'
import { clientId, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { dayIn } from '../../timeZones'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(() => server.stop())

const libraryPlan = () => db.NutritionPlans.findOne({ team: PROFESSIONAL, removed: { $ne: true } })!
const plansOf = (client: string) => db.Clients.findOne(client)!.nutrition?.plan ?? []
const daysOf = (client: string, nutritionPlanId: string) =>
  db.CalEventsNutrition.find({ clientId: client, nutritionPlanId, removed: { $ne: true } })

it('gives a plan to many, each with a copy of their own, and takes it away with the days to come', async () => {
  const { owner } = server
  const [one, other] = [clientId(1), clientId(2)]
  const { _id, name } = libraryPlan()
  const before = plansOf(one).length
  const give = (selectedClients: string[], repeatDates?: { days: string[]; daysRepeat?: string }) =>
    owner.call('assignMassiveEvents', {
      ...{ typeEvent: 'Plan nutricional', event: { _id }, selectedClients, repeatDates },
      ...{ allClientsCheck: false, filterTags: [], assignAndOr: 'or' },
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

  // What was adapted for one client outlives the plan of the library.
  transaction(() => db.NutritionPlans.change(_id, plan => (plan.name = 'Otro nombre')))
  expect(plansOf(other).some(plan => plan.name === name)).toBe(true)

  const removal = { libraryEventId: _id, type: 'nutritionPlan' as const, date: new Date(), selectedTags: [] }
  await owner.call('removeClientCalEvents', { ...removal, clientsId: [one] })
  expect([plansOf(one).length, daysOf(one, _id).length]).toEqual([before, 0])
  expect(daysOf(other, _id)).toHaveLength(2)
})

it('puts a plan on the same day of a client on the other side of the world', async () => {
  const { client, owner, stranger } = server
  await client.call('registerActivityInApp', '', 'browser', '1', 'Pacific/Auckland', -780)
  const [plan] = plansOf(clientId(0))
  const planned = { clientId: clientId(0), nutritionPlanId: plan!._id, date: new Date('2031-02-03T11:00Z') }
  const _id = await owner.call('addEventNutritionToClient', planned)
  const inAuckland = () => dayIn('Pacific/Auckland', db.CalEventsNutrition.findOne(_id)!.date)
  expect(inAuckland()).toBe('2031-02-03')
  await owner.call('updateEventNutriToClient', { _id, date: new Date('2031-02-05T11:00Z') }, _id)
  expect(inAuckland()).toBe('2031-02-05')
  expect(await codeOf(stranger.call('addEventNutritionToClient', planned))).toBe('notFound')
  const gone = owner.call('addEventNutritionToClient', { ...planned, nutritionPlanId: 'nothing' })
  expect(await codeOf(gone)).toBe('notFound')
})
