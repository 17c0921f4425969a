import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { setNow } from '../../time/clock'
import { COLLABORATORS, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTeamServer } from '../../testing'
import { addCoupon, addGuest, addPlan, at, buy, dataOf } from '../../testingPlans'

let server: Awaited<ReturnType<typeof startTeamServer>>
beforeAll(async () => void (server = await startTeamServer()))
afterAll(async () => {
  setNow(null)
  await server.stop()
})

const [DIEGO, HANNAH] = COLLABORATORS as [string, string]
const careFor = (id: string, memberId: string) =>
  transaction(() =>
    db.Clients.change(id, ({ subscriptionData }) => (subscriptionData.collaboratorId = [memberId])),
  )
/** Nobody else pays anything. */
beforeEach(() => {
  setNow(new Date('2028-01-01T12:00Z'))
  transaction(() => {
    for (const { _id } of db.Clients.find()) careFor(_id, PROFESSIONAL)
  })
})

const report = async (from: string, to: string, configInform = {}) => {
  const rows = await server.owner.call('downloadInfoColl', {
    ...{ _isProfessional: true, _professionalId: PROFESSIONAL, configInform },
    ...{ startDate: new Date(`${from}T00:00Z`), endDate: new Date(`${to}T00:00Z`) },
  })
  return rows
    .filter(({ Cliente }) => Cliente !== 'TOTAL')
    .map(row => [
      ...[String(row.Colaborador).split(' ')[0], row.Plan, row['Primeras cuotas'], row['Cuotas siguientes']],
      ...[row.Importe, row['Entrenamientos planificados']],
    ])
}
const payAll = async (id: string) => {
  for (const { _id } of db.CardInvoices.find({ customer: dataOf(id).stripeCustomer, status: 'open' }))
    await fetch(`${server.address}/express/invoices/${_id}`, { method: 'POST' })
}

test('collaborators are owed what has arrived while they looked after the client, whatever becomes of it', async () => {
  const { owner } = server
  const plan = addPlan({ name: 'Mes', firstMonthExtra: 60 })
  const dearer = addPlan({ name: 'Todo', price: 600 })
  const id = addGuest()
  careFor(id, HANNAH)
  at('2028-01-31T10:00Z')
  buy(id, plan)
  await owner.call('stripeInitiateService', id, null)
  at('2028-03-10T12:00Z')
  careFor(id, DIEGO)
  const task = { type: 'workout', title: 'Fuerza', professionalId: HANNAH, completed: false } as const
  transaction(() => {
    for (const day of ['2028-03-09', '2028-03-10', '2028-03-11'])
      db.CalEvents.insert({ ...task, clientId: id, day, date: new Date(`${day}T12:00Z`) })
  })
  at('2028-03-31T12:00Z')
  const typed = { [plan]: { colabFirstPrice: '30', colabPrice: '12.5' } }
  const months = (rates = typed) => report('2028-01-31', '2028-03-31', rates)
  const due = [
    ['Diego', 'Mes', 0, 1, 12.5],
    ['Hannah', 'Mes', 1, 1, 42.5],
  ]
  expect(await months()).toEqual([
    [...due[0]!, 2],
    [...due[1]!, 1],
  ])

  const usual = { colabFirstPrice: '60', colabPrice: '50' }
  await owner.call('updateConfigInform', { configInform: typed, start: { [plan]: usual } })
  await owner.call('stripeChangeToOtherSub', id, null, dearer)
  await owner.call('updateRemovedPlanField', plan)
  const { _id, total } = db.CardInvoices.findOne({ plan })!
  await owner.call('createCreditNote', { invoiceId: _id, amount: total })
  await owner.call('stripeChangeToGuest', id, null)
  await owner.call('deleteClient', id)
  expect(await months({} as typeof typed)).toEqual(due.map(row => [...row, 0]))
})

test('a payment counts on the day on which it arrives; a trial is none, and a month for nothing is one', async () => {
  at('2028-06-01T12:00Z')
  const [trial, plain] = [addPlan({ name: 'Prueba', trialPeriod: 7 }), addPlan()]
  addCoupon('GRATIS', { percent_off: 100 })
  const [stays, leaves, late, free] = [addGuest(), addGuest(), addGuest(), addGuest()]
  for (const id of [stays, leaves, late, free]) careFor(id, HANNAH)
  buy(stays, trial)
  buy(leaves, trial)
  await server.owner.call('stripeCancelSubscription', dataOf(leaves).stripeSubscription!, null, 'Cliente')
  buy(free, plain, { coupon: 'GRATIS' })
  at('2028-06-30T12:00Z')
  buy(late, plain, { card: 'failed' })
  const expected = [
    ['Hannah', 'Oro', 1, 0, 50, 0],
    ['Hannah', 'Prueba', 1, 0, 50, 0],
  ]
  expect((await report('2028-06-01', '2028-06-30')).toSorted()).toEqual(expected)
  at('2028-07-01T09:00Z')
  await payAll(late)
  expect((await report('2028-06-01', '2028-06-30')).toSorted()).toEqual(expected)
  expect(await report('2028-07-01', '2028-07-01')).toEqual([expected[0]])
})
