import { afterAll, beforeEach, expect, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import type { Plan } from '@/both/contract/products'
import { voucherEnds } from '@/both/sessionVouchers'
import { now, setNow } from '../../time/clock'
import { CLIENT } from '../../demo/core'
import { schedule } from '../../work/dueWork'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { dayIn } from '../../time/timeZones'
import { openInvoiceUrl } from '.'
import {
  addClientIn,
  addCoupon,
  addGuest,
  addPlan,
  at,
  breakCard,
  buy,
  dataOf,
  invoicesOf,
} from '../../testingPlans'
import { setVoucherScheduleTask } from '../vouchers/renewals'
import { changePlan } from './changePlan'

const server = await startTeamServer()
const { owner, client } = server
afterAll(server.stop)

beforeEach(() => setNow(new Date('2027-01-24T10:00:00Z')))
afterAll(() => setNow(null))

const voucherOffer = (name: string, renewPeriod: 'weeks' | 'months' = 'months', every = '1'): Automation => ({
  ...({ type: 'sessionsBonus', name, sessions: '4', generatedBy: 'SUBPLAN' } as const),
  renew: { renewEveryNumber: every, renewPeriod, renewOn: '1' },
})
const BEGINS = { type: 'initiatePlan', startDate: 'buyDaySP' } as const
const SERVICES: Automation = { type: 'clientServices', services: ['nutrition'] }

/** Returns the vouchers from old to new, with the last day on which each can be used. */
const vouchersOf = (id: string) =>
  (dataOf(id).sessionVouchers ?? []).toReversed().map(({ name, endsAt }) => {
    const last = endsAt && dayIn('Europe/Madrid', new Date(+endsAt - 1))
    return `${name} ${last?.slice(5) ?? 'sin fin'}`
  })
const take = (planId: string) => {
  const id = addGuest()
  buy(id, planId)
  at('2027-01-24T10:00:01Z')
  return id
}
const servicesOf = (id: string) => db.Clients.findOne(id)!.personalData.services
const change = (id: string, planId: string) => owner.call('stripeChangeToOtherSub', id, null, planId)
const cancel = (id: string) =>
  owner.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Entrenador')
/** Lets the trainer choose the day of the month on which the client's voucher is renewed. */
const renewOnDay = (clientId: string, renewOn: string) =>
  owner.call('updateVoucher', {
    clientId,
    idVoucher: dataOf(clientId).sessionVouchers![0]!.id,
    newVoucher: {
      name: 'Una',
      sessions: '1',
      renew: { renewEveryNumber: '1', renewPeriod: 'months', renewOn },
    },
    updateAll: false,
  })
const payInvoice = (id: string) =>
  fetch(`${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`, { method: 'POST' })

test('gives a voucher with each monthly payment until the plan ends', async () => {
  const id = take(addPlan({ automations: [BEGINS, voucherOffer('Mes')] }))
  at('2027-02-23T10:00:00Z')
  expect(vouchersOf(id)).toEqual(['Mes 02-24'])
  at('2027-02-24T10:01:00Z')
  expect(vouchersOf(id)).toEqual(['Mes 02-24', 'Mes 03-24'])
  // After the server was stopped for some time, the vouchers come in the right order.
  at('2027-05-01T10:00:00Z')
  expect(vouchersOf(id)).toEqual(['Mes 02-24', 'Mes 03-24', 'Mes 04-24', 'Mes 05-24'])
  for (let month = 5; month < 36; month++) at(new Date(Date.UTC(2027, month, 1, 12)).toISOString())
  expect(vouchersOf(id)).toHaveLength(invoicesOf(id).length)
  expect(vouchersOf(id)).toHaveLength(35)
  await cancel(id)
  at('2030-06-01T10:00:00Z')
  expect([dataOf(id).status, vouchersOf(id).length]).toEqual(['canceled', 35])
})

test.each<[string, number | false]>([
  ['the card is refused', false],
  ['it begins with a trial', 30],
])(
  'lets the trainer renew a voucher of a plan that has ended, also if the client has bought the plan again, but %s',
  async (_, trialPeriod) => {
    const plan = addPlan({ automations: [BEGINS, { type: 'sessionsBonus', name: 'Una', sessions: '1' }] })
    const clientId = take(plan)
    await cancel(clientId)
    at('2027-02-25T10:00:00Z')
    transaction(() => db.SubscriptionPlans.change(plan, draft => (draft.trialPeriod = trialPeriod)))
    buy(clientId, plan, { card: 'failed' })
    await renewOnDay(clientId, '5')
    at('2027-03-05T10:00:00Z')
    expect(vouchersOf(clientId)).toEqual(['Una 03-04', 'Una 04-04'])
  },
)

test('keeps a voucher valid until the next payment, also for a client far east of the trainer', () => {
  setNow(new Date('2027-01-24T15:00:00Z'))
  const id = addClientIn('Pacific/Auckland')
  buy(id, addPlan({ automations: [BEGINS, voucherOffer('Mes')] }))
  at('2027-01-24T15:00:01Z')
  const { sessionVouchers, current_period_end: nextPayment } = dataOf(id)
  expect(voucherEnds(sessionVouchers![0]!)).toBeGreaterThan(nextPayment!.getTime())
})

test('gives three vouchers for a paid quarter, also after a change of plan', async () => {
  const quarter = addPlan({ frecuency: '3', automations: [BEGINS, voucherOffer('Trimestre')] })
  const monthly = addPlan({ automations: [voucherOffer('Mes')] })
  const id = take(quarter)
  at('2027-02-10T10:00:00Z')
  await change(id, monthly)
  at('2027-04-20T10:00:00Z')
  expect(vouchersOf(id)).toEqual(['Trimestre 02-24', 'Trimestre 03-24', 'Trimestre 04-24'])
  at('2027-05-25T10:00:00Z')
  expect(vouchersOf(id).slice(3)).toEqual(['Mes 05-24', 'Mes 06-24'])
})

test('renews vouchers every four weeks, and ends them with the paid period', async () => {
  const id = take(addPlan({ automations: [BEGINS, voucherOffer('Cuatro semanas', 'weeks', '4')] }))
  await cancel(id)
  at('2027-06-01T10:00:00Z')
  expect(vouchersOf(id)).toEqual(['Cuatro semanas 02-21', 'Cuatro semanas 02-24'])
})

test('renews a voucher only once if an older version has already planned its renewal before the service starts', async () => {
  const clientId = take(addPlan({ automations: [voucherOffer('Mes')] }))
  const pack = { name: 'Mes', sessions: '4', generatedBy: 'SUBPLAN' } as const
  const renew = { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '3' } as const
  transaction(() => {
    const planned = setVoucherScheduleTask(clientId, pack, renew)
    db.Clients.change(clientId, draft => {
      Object.assign(draft.subscriptionData.sessionVouchers![0]!, planned)
    })
  })
  await owner.call('stripeInitiateService', clientId)
  at('2027-02-03T10:00:00Z')
  expect(vouchersOf(clientId)).toHaveLength(2)
})

test('renews a voucher with the payments if the trainer chooses a renewal day before the service starts', async () => {
  const clientId = take(addPlan({ automations: [{ type: 'sessionsBonus', name: 'Una', sessions: '1' }] }))
  await renewOnDay(clientId, '3')
  await owner.call('stripeInitiateService', clientId)
  at('2027-02-23T10:00:00Z')
  expect(vouchersOf(clientId)).toEqual(['Una 02-24'])
})

test('does not delete only the first voucher of a plan before the service starts, because its renewals need it', async () => {
  const clientId = take(addPlan({ automations: [voucherOffer('Mes')] }))
  const voucherId = dataOf(clientId).sessionVouchers![0]!.id
  const remove = () => owner.call('removeSessionVoucherToClient', { clientId, voucherId })
  expect(await codeOf(remove())).toBe('voucherNotStarted')
  await owner.call('stripeInitiateService', clientId)
  await remove()
  at('2027-02-24T10:01:00Z')
  expect(vouchersOf(clientId)).toEqual(['Mes 03-24'])
})

test('starts the paid period and its vouchers with the service, also after a cancellation', async () => {
  const days: Automation = {
    type: 'sessionsBonus',
    name: 'Treinta días',
    sessions: '4',
    expirationDays: '30',
  }
  const [id, other] = [voucherOffer('Mes'), days].map(offer => take(addPlan({ automations: [offer] })))
  await cancel(id!)
  at('2027-03-01T09:00:00Z')
  expect([vouchersOf(id!), vouchersOf(other!)]).toEqual([['Mes sin fin'], ['Treinta días sin fin']])
  for (const each of [id!, other!]) await owner.call('stripeInitiateService', each, null)
  expect([vouchersOf(id!), vouchersOf(other!)]).toEqual([['Mes 04-01'], ['Treinta días 03-30']])
  at('2027-03-31T09:00:00Z')
  expect(dataOf(id!)).toMatchObject({ status: 'active', planActive: true })
  at('2027-05-01T09:00:00Z')
  expect([dataOf(id!).status, vouchersOf(id!), invoicesOf(id!)]).toEqual([
    'canceled',
    ['Mes 04-01'],
    ['5000 paid'],
  ])
})

test('gives the plan of the paid invoice, not a dearer plan that was chosen later', async () => {
  const id = take(addPlan({ automations: [BEGINS, voucherOffer('Barato')] }))
  const { stripeSubscription } = dataOf(id)
  transaction(() => db.CardSubscriptions.change(stripeSubscription!, draft => (draft.card = 'failed')))
  at('2027-02-24T12:00:00Z')
  await change(id, addPlan({ price: 300, automations: [SERVICES, voucherOffer('Caro')] }))
  expect(vouchersOf(id)).toEqual(['Barato 02-24'])
  await payInvoice(id)
  expect([vouchersOf(id), servicesOf(id)]).toEqual([['Barato 02-24', 'Barato 03-24'], undefined])
  at('2027-03-24T12:00:00Z')
  expect([vouchersOf(id).at(-1), invoicesOf(id).at(-1)]).toEqual(['Caro 04-24', '30000 paid'])
  expect(servicesOf(id)).toEqual(['nutrition'])
})

test('sends greetings and charges the first payment only once when a client changes back to a plan', async () => {
  const hello: Automation = { type: 'iniChat', message: 'Bienvenida' }
  const training: Automation = { type: 'clientServices', services: ['training'] }
  const own = addPlan({ firstMonthExtra: 80, automations: [BEGINS, hello, training, voucherOffer('Propio')] })
  const other = addPlan({ firstMonthExtra: 99, automations: [SERVICES, voucherOffer('Otro')] })
  const id = take(own)
  at('2027-02-01T12:00:00Z')
  for (const plan of [other, own, other, own]) await change(id, plan)
  at('2027-03-01T12:00:00Z')
  expect(vouchersOf(id)).toEqual(['Propio 02-24', 'Propio 03-24'])
  expect(servicesOf(id)).toEqual(['training'])
  expect(db.Messages.find({ 'to._id': id })).toHaveLength(1)
  expect(invoicesOf(id)).toEqual(['8000 paid', '5000 paid'])
})

test('greets a client again who returns in a new subscription, but not after a change back, as announced', async () => {
  const own = addPlan({ automations: [BEGINS, { type: 'iniChat', message: 'Bienvenida' }] })
  const other = addPlan({ automations: [BEGINS] })
  const id = take(own)
  await owner.call('stripeChangeToGuest', id, null)
  buy(id, other)
  at('2027-01-24T10:00:02Z')
  const greetings = () => db.Messages.count({ 'to._id': id })
  for (const isReturn of [false, true]) {
    const before = greetings()
    expect(await owner.call('returnNextPayment', id, own)).toMatchObject({ isAtOnce: true, isReturn })
    await change(id, own)
    at(isReturn ? '2027-01-24T10:00:04Z' : '2027-01-24T10:00:03Z')
    expect(greetings()).toBe(before + (isReturn ? 0 : 1))
    await change(id, other)
  }
})

test.each([
  ['chosen by the trainer', 300, {}, false, true],
  ['chosen by the client, not dearer', 30, {}, true, true],
  ['chosen by the client, dearer', 300, {}, true, false],
  ['chosen by the trainer during a trial', 300, { trialPeriod: 14 }, false, false],
])(
  'gives the content of a new plan at once or with its first payment: %s',
  (_, price, terms, isOwnChange, comes) => {
    const id = take(addPlan({ ...terms, automations: [voucherOffer('Viejo')] }))
    const next = addPlan({ price, automations: [BEGINS, SERVICES, voucherOffer('Nuevo')] })
    transaction(() => changePlan(db.Clients.findOne(id)!, next, isOwnChange))
    at('2027-01-24T10:00:05Z')
    expect(servicesOf(id)).toEqual(comes ? ['nutrition'] : undefined)
    expect(dataOf(id).planActive, 'only trainers can start a service').toBe(!isOwnChange)
    expect(vouchersOf(id).join()).not.toContain('Nuevo')
  },
)

test('shows a hidden nutrition plan when the client buys it again, not after a change from another plan with it', async () => {
  const menu: Automation = { type: 'groupNutrition', groupId: ['sampleNutrition'] }
  const id = take(addPlan({ automations: [BEGINS, menu] }))
  const hide = () => owner.call('updateNutPlanVisibility', id, 'sampleNutrition', false)
  await hide()
  const other = addPlan({ frecuency: '3', automations: [menu] })
  await change(id, other)
  const isShown = () => db.Clients.findOne(id)!.nutrition!.plan!.map(({ userVisibility }) => userVisibility)
  expect(isShown()).toEqual([false])
  await change(id, addPlan())
  await change(id, addPlan({ automations: [menu] }))
  expect(isShown(), 'after a plan without nutrition').toEqual([true])
  await hide()
  await cancel(id)
  at('2027-02-25T10:00:00Z')
  transaction(() => db.NutritionPlans.change('sampleNutrition', plan => (plan.updatedAt = now())))
  buy(id, other)
  expect(isShown(), 'without a second plan beside the one that the trainer may have adapted').toEqual([true])
})

test('gives clients the content of only one other plan per payment, as announced before the change', async () => {
  const bringing = (service: string, fields: Partial<Plan> = {}) =>
    addPlan({ ...fields, automations: [BEGINS, { type: 'clientServices', services: [service] }] })
  const [own, second, third, fourth] = ['own', 'second', 'third', 'fourth'].map(name => bringing(name))
  const dear = bringing('dear', { price: 300 })
  await owner.call('stripeChangeToGuest', CLIENT, null)
  // The client has paid for a more expensive plan before. This payment must not affect later changes of the plan.
  buy(CLIENT, dear)
  await owner.call('stripeChangeToGuest', CLIENT, null)
  buy(CLIENT, own!)
  at('2027-01-24T10:00:01Z')
  const choose = async (planId: string) => {
    const { isAtOnce } = await client.call('returnNextPayment', CLIENT, planId)
    await client.call('stripeChangeToOtherSub', CLIENT, null, planId)
    const has = servicesOf(CLIENT)![0]!
    expect(has === db.SubscriptionPlans.findOne(planId)!.automations.flatMap(servicesIn)[0]).toBe(isAtOnce)
    return has
  }
  const servicesIn = (automation: Automation) =>
    automation.type === 'clientServices' ? automation.services : []
  expect(
    await choose(bringing('quarter', { price: 120, frecuency: '3' })),
    'the first payment is higher',
  ).toBe('own')
  expect(await choose(own!)).toBe('own')
  expect(await choose(bringing('start', { firstMonthExtra: 200 }))).toBe('own')
  expect(await choose(dear)).toBe('own')
  expect(await choose(fourth!)).toBe('fourth')
  for (const other of [second!, third!]) {
    expect(await choose(own!)).toBe('own')
    expect(await choose(other)).toBe('own')
  }
  expect(await choose(fourth!)).toBe('fourth')
  at('2027-02-24T12:00:00Z')
  expect(await choose(third!)).toBe('third')
  expect(await choose(second!)).toBe('third')
})

test('applies a coupon that was added before the service started to the first payment of the next plan', async () => {
  addCoupon('VERANO', { percent_off: 20, duration: 'repeating', duration_in_months: 1 })
  const id = take(addPlan())
  await owner.call('stripeUpdateCouponSubscription', dataOf(id).stripeSubscription!, 'VERANO', null)
  await change(id, addPlan({ price: 300 }))
  at('2027-04-10T10:00:00Z')
  await owner.call('stripeInitiateService', id, null)
  at('2027-06-11T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['5000 paid', '24000 paid', '30000 paid'])
})

test('gives the vouchers of a dearer first month only once', async () => {
  const start: Automation = { type: 'sessionsBonus', name: 'Inicio', sessions: '5' }
  const id = take(addPlan({ firstMonthExtra: 150, automations: [BEGINS, start] }))
  await cancel(id)
  at('2027-03-01T10:00:00Z')
  buy(id, dataOf(id).plan_id!)
  expect([vouchersOf(id), invoicesOf(id)]).toEqual([['Inicio sin fin'], ['15000 paid', '5000 paid']])
})

test('gives three vouchers for a quarter that is paid late on the last day of a month', async () => {
  const id = take(addPlan({ frecuency: '3', automations: [BEGINS, voucherOffer('Trimestre')] }))
  transaction(() =>
    db.CardSubscriptions.change(dataOf(id).stripeSubscription!, draft => (draft.card = 'failed')),
  )
  for (const day of ['2027-04-24', '2027-05-31']) at(`${day}T12:00:00Z`)
  await payInvoice(id)
  at('2027-08-22T10:00:00Z')
  expect(vouchersOf(id)).toHaveLength(6)
})

test('gives no vouchers during a trial, no content of a plan that is chosen during it, and no second trial', async () => {
  const tried = addPlan({ trialPeriod: 14, automations: [voucherOffer('Propio')] })
  const [paying, id] = [take(tried), take(tried)]
  await change(id, addPlan({ price: 300, automations: [SERVICES, voucherOffer('Caro')] }))
  const told = dataOf(paying).nextPacks?.map(({ comesAt }) => dayIn('Europe/Madrid', comesAt))
  expect(told, 'client and trainer see when the vouchers come').toEqual(['2027-02-07'])
  await cancel(id)
  expect(dataOf(id).nextPacks).toBeUndefined()
  at('2027-02-08T12:00:00Z')
  expect(vouchersOf(paying)).toEqual(['Propio 03-07'])
  at('2027-03-01T12:00:00Z')
  expect([vouchersOf(id), servicesOf(id), invoicesOf(id)]).toEqual([[], undefined, []])
  expect(buy(id, tried)).toBe('active')
  expect([vouchersOf(id), invoicesOf(id)]).toEqual([['Propio sin fin'], ['5000 paid']])
})

test.each([
  { trialPeriod: 14, expirationDate: '2027-02-07', isSold: false, isChange: false },
  { trialPeriod: 14, expirationDate: '2027-02-08', isSold: true, isChange: false },
  { trialPeriod: false, expirationDate: '2027-02-07', isSold: true, isChange: false },
  { trialPeriod: 14, expirationDate: '2027-02-24', isSold: true, isChange: false },
  { trialPeriod: 14, expirationDate: '2027-02-25', isSold: true, isChange: true },
] as const)(
  'sells only vouchers that are still valid when the client gets them: until $expirationDate, trial: $trialPeriod',
  async ({ trialPeriod, expirationDate, isSold, isChange }) => {
    const summerOffer = { type: 'sessionsBonus', name: 'Verano', sessions: '4', expirationDate } as const
    const plan = addPlan({ trialPeriod, automations: [BEGINS, summerOffer] })
    const visitor = await server.connectAs()
    await visitor.subscribe('subscriptionPlansById', plan)
    expect(visitor.documents('SubscriptionPlans')).toHaveLength(isSold ? 1 : 0)
    const holder = take(addPlan({ automations: [BEGINS] }))
    expect(await codeOf(change(holder, plan))).toBe(isChange ? 'done' : 'packEnded')
    if (isSold) take(plan)
    else expect(() => take(plan)).toThrow('packEnded')
  },
)

test('lets a client change back to the paid plan, although its vouchers expire before the next payment', async () => {
  const januaryOffer = {
    type: 'sessionsBonus',
    name: 'Enero',
    sessions: '4',
    expirationDate: '2027-01-31',
  } as const
  const paid = addPlan({ automations: [BEGINS, januaryOffer] })
  const id = take(paid)
  await change(id, addPlan())
  expect(await codeOf(change(id, paid))).toBe('done')
  at('2027-03-25T10:00:00Z')
  expect([vouchersOf(id), invoicesOf(id).length]).toEqual([['Enero 01-30'], 3])
})

test('renews vouchers from older versions on their own day, as long as the plan is paid', async () => {
  const id = take(addPlan({ automations: [BEGINS, voucherOffer('Mes')] }))
  transaction(() => {
    const { _id, renew } = db.VoucherRenewals.findOne({ clientId: id })!
    const nextDay = '2027-02-01'
    db.VoucherRenewals.change(_id, draft =>
      Object.assign(draft, { nextDay, renew: { ...renew, renewOn: '1' } }),
    )
    schedule({ kind: 'renewVoucher', key: _id, at: new Date('2027-01-31T23:00:00Z'), payload: _id })
  })
  at('2027-03-02T10:00:00Z')
  expect(vouchersOf(id)).toEqual(['Mes 02-24', 'Mes 03-01', 'Mes 04-01'])
  await cancel(id)
  at('2027-05-02T10:00:00Z')
  expect(vouchersOf(id)).toEqual(['Mes 02-24', 'Mes 03-01', 'Mes 03-24'])
})

test('charges the higher first payment only once to clients who began a trial in an older version', async () => {
  const plan = addPlan({ trialPeriod: 14, firstMonthExtra: 80, automations: [voucherOffer('Mes')] })
  const id = take(plan)
  transaction(() =>
    db.CardSubscriptions.change(dataOf(id).stripeSubscription!, draft => (draft.packsOf = plan)),
  )
  at('2027-02-08T12:00:00Z')
  await cancel(id)
  at('2027-04-01T12:00:00Z')
  buy(id, plan)
  expect(invoicesOf(id)).toEqual(['8000 paid', '5000 paid'])
})

const lastInvoiceOf = async (id: string) => {
  const { stripeCustomer } = dataOf(id)
  const page = { stripeCustomer: stripeCustomer!, item: false, loadNewer: false, has_more: false } as const
  return (await owner.call('stripeInvoicesList', page)).data[0]!
}
test('withdraws unused vouchers when their invoice is refunded, also those that were still to come', async () => {
  const id = take(addPlan({ frecuency: '3', automations: [BEGINS, voucherOffer('Trimestre')] }))
  const { _id: invoiceId } = db.CardInvoices.findOne({ customer: dataOf(id).stripeCustomer })!
  const left = () => dataOf(id).sessionVouchers!.filter(({ goToHistory }) => !goToHistory).length
  const refund = (amount: number) => owner.call('createCreditNote', { invoiceId, amount })
  await refund(1000)
  const { packs, nextCharge } = await lastInvoiceOf(id)
  expect([left(), packs]).toEqual([1, [{ name: 'Trimestre', left: 4 }]])
  expect(JSON.stringify(nextCharge)).toContain('2027-04-24')
  await refund(4000)
  at('2027-04-20T10:00:00Z')
  expect([left(), vouchersOf(id).length]).toEqual([0, 1])
  at('2027-04-25T10:00:00Z')
  expect(left()).toBe(1)
})

test('gives no vouchers until the next payment if the invoice is refunded before the service starts', async () => {
  const id = take(addPlan({ frecuency: '3', automations: [voucherOffer('Trimestre')] }))
  const { _id: invoiceId } = db.CardInvoices.findOne({ customer: dataOf(id).stripeCustomer })!
  await owner.call('createCreditNote', { invoiceId, amount: 5000 })
  expect((await lastInvoiceOf(id)).nextCharge, 'the plan continues').toBe('afterStart')
  at('2027-02-01T10:00:00Z')
  await owner.call('stripeInitiateService', id, null)
  const left = () => dataOf(id).sessionVouchers!.filter(({ goToHistory }) => !goToHistory).length
  at('2027-04-20T10:00:00Z')
  expect(left()).toBe(0)
  at('2027-05-02T10:00:00Z')
  expect(left()).toBe(1)
})

const refundLastPayment = (id: string) => {
  const paid = { customer: dataOf(id).stripeCustomer, status: 'paid' } as const
  const { _id: invoiceId, total: amount } = db.CardInvoices.findOne(paid, { sort: { createdAt: -1 } })!
  return owner.call('createCreditNote', { invoiceId, amount })
}
test('gives all vouchers of a period that is paid late, even if the period before was refunded', async () => {
  const id = take(addPlan({ automations: [BEGINS, voucherOffer('Semana', 'weeks')] }))
  breakCard(id)
  at('2027-02-24T10:01:00Z')
  // Subscriptions in old data do not store their invoice.
  transaction(() =>
    db.CardSubscriptions.change(dataOf(id).stripeSubscription!, draft => delete draft.invoice),
  )
  await refundLastPayment(id)
  await payInvoice(id)
  const count = vouchersOf(id).length
  at('2027-03-20T10:00:00Z')
  expect(vouchersOf(id)).toHaveLength(count + 3)
})

test('gives no content of a dearer plan that was never paid, after the client has returned to the former plan', async () => {
  const id = take(addPlan({ frecuency: '3', automations: [BEGINS] }))
  breakCard(id)
  at('2027-04-24T10:01:00Z')
  // Subscriptions in old data do not store their invoice.
  transaction(() =>
    db.CardSubscriptions.change(dataOf(id).stripeSubscription!, draft => delete draft.invoice),
  )
  at('2027-05-03T10:00:00Z')
  const address = `${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`
  const dearer = addPlan({ price: 500, automations: [SERVICES] })
  buy(id, dearer, { card: 'failed' })
  await fetch(address, { method: 'POST' })
  transaction(() => changePlan(db.Clients.findOne(id)!, dearer, true))
  expect([dataOf(id).status, dataOf(id).plan_id, servicesOf(id)]).toEqual(['active', dearer, undefined])
})

test('lets an archived client keep a plan during its trial, even if an earlier plan was refunded', async () => {
  const id = take(addPlan({ automations: [BEGINS] }))
  await cancel(id)
  at('2027-02-24T10:01:00Z')
  buy(id, addPlan({ trialPeriod: 14 }))
  await refundLastPayment(id)
  await cancel(id)
  await owner.call('archiveClient', { clientId: id })
  transaction(() => changePlan(db.Clients.findOne(id)!, addPlan({ name: 'Plata' }), true))
  expect(dataOf(id)).toMatchObject({ plan_name: 'Plata', cancel_at_period_end: false })
})

test('charges renewals also if the service started before the first payment arrived', async () => {
  const id = addGuest()
  buy(id, addPlan({ automations: [voucherOffer('Mes')] }), { card: 'failed' })
  await owner.call('stripeInitiateService', id, null)
  at('2027-01-25T08:00:00Z')
  await payInvoice(id)
  at('2027-02-26T10:00:00Z')
  expect([invoicesOf(id), vouchersOf(id)]).toEqual([
    ['5000 paid', '5000 paid'],
    ['Mes 02-25', 'Mes 03-25'],
  ])
})

test('gives one voucher per payment, also if the plan changes before the service starts', async () => {
  const id = take(addPlan({ automations: [voucherOffer('Viejo')] }))
  await change(id, addPlan({ automations: [voucherOffer('Nuevo')] }))
  at('2027-02-01T10:00:00Z')
  await owner.call('stripeInitiateService', id, null)
  at('2027-03-02T10:00:00Z')
  expect(vouchersOf(id)).toEqual(['Viejo 03-01', 'Nuevo 04-01'])
})

test('gives all due vouchers after a late payment, and keeps them valid as long as the newest', async () => {
  const [quarter, tried] = [0, 7].map(trialPeriod =>
    addPlan({ frecuency: '3', trialPeriod, automations: [BEGINS, voucherOffer('Trimestre')] }),
  )
  const [renewed, first] = [take(quarter!), addGuest()]
  buy(first, tried!, { card: 'failed' })
  const { stripeSubscription } = dataOf(renewed)
  transaction(() => db.CardSubscriptions.change(stripeSubscription!, draft => (draft.card = 'failed')))
  at('2027-03-20T10:00:00Z')
  await payInvoice(first)
  expect(vouchersOf(first)).toEqual(['Trimestre 03-31', 'Trimestre 03-31'])
  // The server was stopped for some time.
  at('2027-07-01T12:00:00Z')
  await payInvoice(renewed)
  expect(vouchersOf(renewed).slice(3)).toEqual(['Trimestre 07-24', 'Trimestre 07-24', 'Trimestre 07-24'])
})
