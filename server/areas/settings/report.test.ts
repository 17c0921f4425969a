import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { daysAfter, monthsAfter } from '@/both/days'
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
const assign = (id: string, memberIds: string[]) =>
  transaction(() =>
    db.Clients.change(id, ({ subscriptionData }) => (subscriptionData.collaboratorId = memberIds)),
  )
const careFor = (id: string, memberId: string) => assign(id, [memberId])
/** Assigns all clients to the owner, so that the report only shows clients whom a test assigns to a collaborator. */
beforeEach(() => {
  setNow(new Date('2028-01-01T12:00Z'))
  transaction(() => {
    for (const { _id } of db.Clients.find()) careFor(_id, PROFESSIONAL)
  })
})

const report = async (from: string, to: string, configInform = {}) => {
  const rows = await server.owner.call('downloadInfoColl', {
    _isProfessional: true,
    _professionalId: PROFESSIONAL,
    configInform,
    startDate: new Date(`${from}T00:00Z`),
    endDate: new Date(`${to}T00:00Z`),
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

test('payments count for the collaborator of that time, even if the client is deleted later', async () => {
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
  expect(await report('2028-03-05', '2028-03-20'), 'without a payment, with the plan of that time').toEqual([
    ['Diego', 'Mes', 0, 0, 0, 2],
    ['Hannah', 'Mes', 0, 0, 0, 1],
  ])
  await owner.call('updateRemovedPlanField', plan)
  const { _id, total } = db.CardInvoices.findOne({ plan })!
  await owner.call('createCreditNote', { invoiceId: _id, amount: total })
  await owner.call('stripeChangeToGuest', id, null)
  await owner.call('deleteClient', id)
  expect(await months({} as typeof typed)).toEqual(due.map(row => [...row, 0]))
})

test('a first payment counts for the collaborator to whom the client is assigned within a month', async () => {
  at('2028-08-25T12:00Z')
  const [early, late, kept, ofOwner] = [addGuest(), addGuest(), addGuest(), addGuest()]
  const plan = addPlan()
  for (const id of [early, late, kept, ofOwner]) buy(id, plan)
  at('2028-08-27T09:00Z')
  assign(early, [DIEGO])
  careFor(kept, DIEGO)
  careFor(ofOwner, PROFESSIONAL)
  at('2028-08-27T09:05Z')
  assign(early, [])
  at('2028-09-02T09:00Z')
  for (const id of [early, kept, ofOwner]) assign(id, [HANNAH])
  at('2028-09-25T09:00Z')
  assign(late, [HANNAH])
  expect(await report('2028-08-01', '2028-08-31'), 'may be exported already').toEqual([
    ['Diego', 'Oro', 1, 0, 50, 0],
  ])
  const first = ['Hannah', 'Oro', 1, 0, 50, 0]
  expect(await report('2028-09-01', '2028-09-30')).toEqual([first, first])
  await server.owner.call('stripeChangeToGuest', early, null)
  await server.owner.call('deleteClient', early)
  expect(await report('2028-09-02', '2028-09-02')).toEqual([first, first])
})

test('payments count on the day when they arrive, free months count, and trials do not', async () => {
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

/**
 * The time zones in which the owner stays, with the hours that must be added to the local time to get UTC. The values
 * are valid until the clocks change in March.
 */
const PLACES = {
  'Europe/Madrid': -1,
  'Atlantic/Canary': 0,
  'America/Mexico_City': 6,
  'Pacific/Auckland': -13,
}
type Place = keyof typeof PLACES
const everywhere = Object.keys(PLACES) as Place[]
const goTo = (place: Place) => server.owner.call('registerActivityInApp', 'x', 'browser', '1', place, 0)
const atHour = (place: Place, day: string, hour: number) =>
  at(new Date(Date.parse(day) + (hour + PLACES[place]) * 3_600_000).toISOString())

const CENTS = 15_117

test('the report, the movements and the invoices do not change with the owner’s time zone', async () => {
  const { owner } = server
  const plan = addPlan({ name: 'Libro', price: CENTS / 100 })
  /**
   * The expected report: who has earned a payment, and on which day. The days do not change with the owner's time zone.
   */
  const book: { day: string; earnedBy: 'Hannah' | 'Diego'; clientId: string }[] = []

  // In each time zone, a client buys a plan whose service starts at midnight of another day.
  const clients = []
  for (const [index, place] of everywhere.entries()) {
    const [clientId, bought, begins] = [addGuest(), `2028-01-0${index + 3}`, `2028-02-0${index + 1}`]
    careFor(clientId, HANNAH)
    await goTo(place)
    atHour(place, bought, 12)
    buy(clientId, plan)
    await owner.call('insertStartPlanSchedule', {
      clientInfo: { _id: clientId },
      newStartDate: new Date(begins),
    })
    book.push({ clientId, day: bought, earnedBy: 'Hannah' })
    clients.push({ clientId, place, begins })
  }
  // The owner spends each month in another time zone. In March, all clients get another trainer half an hour after they
  // have paid.
  for (const [index, month] of [1, 2, 3, 4, 5].entries()) {
    await goTo(everywhere[index % 4]!)
    for (const { clientId, place, begins } of clients) {
      const day = monthsAfter(begins, month)
      if (month === 1) {
        atHour(place, day, 0.5)
        careFor(clientId, DIEGO)
      }
      book.push({ clientId, day, earnedBy: 'Diego' })
    }
    at(`${monthsAfter('2028-02-20', month)}T12:00Z`)
  }

  const months = [...new Set(book.map(({ day }) => day.slice(0, 7)))]
  const inBook = months.map(month => {
    const paid = book.filter(({ day }) => day.startsWith(month))
    const countOf = (name: string) => paid.filter(({ earnedBy }) => earnedBy === name).length
    return [month, paid.length, countOf('Hannah'), countOf('Diego')]
  })
  const reported = async (month: string) => {
    const [from, to] = [`${month}-01`, daysAfter(monthsAfter(`${month}-01`, 1), -1)]
    const rows = (await report(from, to)).filter(([, sold]) => sold === 'Libro')
    const countOf = (name: string) =>
      rows.reduce((sum, [member, , first, later]) => sum + (member === name ? +first! + +later! : 0), 0)
    const price = { lowest: CENTS, highest: CENTS }
    const charges = { startDate: new Date(from), endDate: new Date(to), type: 'charge' as const, ...price }
    const { total } = await owner.call('stripeBalanceTransactionsListFilter', charges)
    return [month, total, countOf('Hannah'), countOf('Diego')]
  }
  const invoicedTo = async (clientId: string) => {
    const { stripeCustomer } = dataOf(clientId)
    const page = { has_more: false, loadNewer: false, item: false, stripeCustomer } as const
    return (await owner.call('stripeInvoicesList', page)).data.map(({ day }) => day).toReversed()
  }
  for (const place of everywhere) {
    await goTo(place)
    expect(await Promise.all(months.map(reported)), place).toEqual(inBook)
    for (const { clientId } of clients)
      expect(await invoicedTo(clientId), place).toEqual(
        book.filter(line => line.clientId === clientId).map(({ day }) => day),
      )
  }
})
