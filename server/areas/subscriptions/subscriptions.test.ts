import { afterAll, beforeEach, expect, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import { setNow } from '../../time/clock'
import { ACCOUNTS, CLIENT, PROFESSIONAL } from '../../demo/core'
import { chargeOldSubscriptions } from '../../olderData/oldSubscriptions'
import { mailsNewestFirst } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, type TestClient } from '../../testing'
import { dayIn } from '../../time/timeZones'
import { runAutomations } from '../clients'
import { openInvoiceUrl } from '.'
import { addClientIn, addCoupon, addGuest, addPlan, at, buy, dataOf, invoicesOf } from '../../testingPlans'

const server = await startTeamServer()
const { owner, client: someClient } = server
afterAll(server.stop)

const START = new Date('2027-01-31T10:00:00Z')
beforeEach(() => setNow(START))
afterAll(() => setNow(null))

const VOUCHER_OFFER = {
  type: 'sessionsBonus',
  name: 'Dos al mes',
  sessions: '2',
  generatedBy: 'SUBPLAN',
  renew: { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '1' },
} as const

const payInvoice = (id: string) =>
  fetch(`${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`, { method: 'POST' })
const endOf = (id: string) => dayIn('Europe/Madrid', dataOf(id).current_period_end!)

test('charges a plan at once, and then every month from the start of the service', async () => {
  const planId = addPlan({ firstMonthExtra: 80 })
  const id = addGuest()
  expect(buy(id, planId)).toBe('active')
  expect(dataOf(id)).toMatchObject({ plan_name: 'Oro', plan_price: 50, plan_extra: 80, planActive: false })
  expect(invoicesOf(id)).toEqual(['8000 paid'])
  // Only this mail tells the owner that a service waits to be started.
  const news = {
    to: ACCOUNTS.professional,
    html: expect.stringMatching(`«Oro».*Inicia el servicio.*/clientes/${id}/`),
  }
  expect(mailsNewestFirst()[0]).toMatchObject(news)
  expect(() => buy(id, addPlan({ name: 'Plata' }))).toThrow('holdsPlan')

  at('2027-03-05T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['8000 paid'])
  await owner.call('stripeInitiateService', id, null)
  at('2027-04-04T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['8000 paid'])
  at('2027-06-06T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['8000 paid', '5000 paid', '5000 paid', '5000 paid'])
})

test('charges on the last day of each month if the service started on the last day of a month', () => {
  const id = addGuest()
  buy(id, addPlan({ trialPeriod: 28 }))
  expect(dataOf(id)).toMatchObject({ status: 'trialing', planActive: true })
  setNow(START)
  const other = addGuest()
  buy(other, addPlan({ automations: [{ type: 'initiatePlan', startDate: 'buyDaySP' }] }))
  at('2027-01-31T10:00:01Z')
  expect(dataOf(other).planActive).toBe(true)
  const ends = ['2027-02-28', '2027-03-31', '2027-04-30'].map(day => {
    const end = dataOf(other).current_period_end!.toISOString().slice(0, 10)
    at(`${day}T12:00:00Z`)
    return end
  })
  expect(ends).toEqual(['2027-02-28', '2027-03-31', '2027-04-30'])
  expect(invoicesOf(id)[0]).toBe('5000 paid')
})

test('applies a coupon to the right number of payments, and shows it while another one follows', async () => {
  addCoupon('TRES', { amount_off: 6000, currency: 'eur', duration: 'repeating', duration_in_months: 2 })
  addCoupon('UNA', { percent_off: 25, max_redemptions: 1 })
  const planId = addPlan({ trialPeriod: 1 })
  const [id, other] = [addGuest(), addGuest()]
  buy(id, planId, { coupon: 'TRES' })
  buy(other, planId, { coupon: 'UNA' })
  expect(() => buy(addGuest(), planId, { coupon: 'UNA' })).toThrow('couponEnded')
  const told = async () =>
    (await owner.call('returnCurrentCoupon', dataOf(id).stripeSubscription!, null))?.coupon.id
  at('2027-02-10T10:00:00Z')
  expect([invoicesOf(id), await told()]).toEqual([['0 paid'], 'TRES'])
  at('2027-03-10T10:00:00Z')
  expect([invoicesOf(id), await told()]).toEqual([['0 paid', '0 paid'], undefined])
  at('2027-04-15T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['0 paid', '0 paid', '5000 paid'])
  expect(invoicesOf(other)).toEqual(['3750 paid', '5000 paid', '5000 paid'])
})

test('counts a coupon as used when the payment succeeds or a trial begins', async () => {
  const [unpaid, paid, given, lasting] = ['IMPAGO', 'DESPUÉS', 'DADO', 'MESES'].map(code => {
    const months = code === 'MESES' && { duration: 'repeating', duration_in_months: 3 }
    addCoupon(code, { percent_off: 10, ...months })
    return () => db.CardCoupons.findOne({ code })!.times_redeemed
  })
  const [id, other] = [addGuest(), addGuest()]
  buy(id, addPlan(), { card: 'failed', coupon: 'IMPAGO' })
  buy(other, addPlan(), { card: 'failed', coupon: 'DESPUÉS' })
  await payInvoice(other)
  const third = addGuest()
  buy(third, addPlan(), { coupon: 'MESES' })
  for (const each of [other, third]) await owner.call('stripeInitiateService', each, null)
  await owner.call('stripeUpdateCouponSubscription', dataOf(other).stripeSubscription!, 'DADO', null)
  expect([unpaid!(), paid!(), given!()]).toEqual([0, 1, 0])
  at('2027-04-15T10:00:00Z')
  expect([unpaid!(), paid!(), given!(), lasting!()]).toEqual([0, 1, 1, 1])
  expect(invoicesOf(third)).toEqual(['4500 paid', '4500 paid', '4500 paid'])
  expect(invoicesOf(other)).toEqual(['4500 paid', '4500 paid', '5000 paid'])
})

test('reserves a coupon for one client while its buyer has not paid yet', () => {
  addCoupon('PARAUNO', { percent_off: 50, duration: 'forever', max_redemptions: 1 })
  const buyWith = (how = {}) => buy(addGuest(), addPlan(), { ...how, coupon: 'PARAUNO' })
  buyWith({ card: 'failed' })
  expect(() => buyWith()).toThrow('couponEnded')
  at('2027-02-01T10:00:01Z')
  expect(buyWith()).toBe('active')
  expect(() => buyWith()).toThrow('couponEnded')
})

test('gives the content of a plan when it is paid, and renews vouchers only while the client keeps the plan', async () => {
  const planId = addPlan({ automations: [{ type: 'iniChat', message: 'Hola' }, VOUCHER_OFFER] })
  const id = addGuest()
  transaction(() => db.Clients.change(id, client => (client.subscriptionData.archived = true)))
  expect(buy(id, planId, { card: 'failed' })).toBe('incomplete')
  expect(dataOf(id).sessionVouchers).toBeUndefined()
  const address = `${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`
  expect(await (await fetch(address)).text()).toContain('Pagar 50,00')
  await fetch(address, { method: 'POST' })
  expect(dataOf(id)).toMatchObject({ status: 'active', sessionVouchers: [{ sessionVoucherId: planId }] })
  expect(dataOf(id).archived).toBeUndefined()
  expect(invoicesOf(id)).toEqual(['5000 paid'])

  await owner.call('stripeChangeToOtherSub', id, null, addPlan({ name: 'Plata', price: 30 }))
  at('2027-03-20T10:00:00Z')
  expect(dataOf(id)).toMatchObject({ plan_name: 'Plata', sessionVouchers: [{ name: 'Dos al mes' }] })
  expect(dataOf(id).sessionVouchers).toHaveLength(1)
})

test('gives only paid vouchers to a client who changes plans several times', async () => {
  const { _id: userId } = db.Users.findOne({ email: ACCOUNTS.client })!
  const { _id: id, subscriptionData } = db.Clients.findOne({ userId })!
  await owner.call('stripeChangeToGuest', id, subscriptionData.stripeSubscription)
  transaction(() => db.Clients.change(id, client => delete client.subscriptionData.sessionVouchers))
  buy(id, addPlan({ trialPeriod: 7 }))
  const plans = ['Uno', 'Dos'].map(name => addPlan({ name, automations: [{ ...VOUCHER_OFFER, name }] }))
  for (const plan of [...plans, ...plans]) await someClient.call('stripeChangeToOtherSub', id, null, plan)
  expect(dataOf(id).sessionVouchers).toBeUndefined()
  at('2027-02-07T12:00:00Z')
  expect(dataOf(id).sessionVouchers).toMatchObject([{ name: 'Dos' }])
})

test.each([
  ['ends with the former plan', '10', undefined, undefined, [undefined, undefined]],
  ['stays if the team has set it for the client', '10', undefined, 50, [50, 50]],
  ['rises immediately', '10', '30', undefined, [30, 30]],
  ['falls only with the next payment', '30', '10', undefined, [30, 10]],
  ['begins only with the next payment', undefined, '10', undefined, [60, 10]],
])('a chat limit %s after a change of plan', async (_, former, next, byTeam, [now, later]) => {
  const limit = (numLimitChat?: string) =>
    addPlan({
      name: `${numLimitChat}`,
      automations: numLimitChat ? [{ type: 'limitChat', numLimitChat }] : [],
    })
  const limitOf = () => dataOf(id).configChat?.numLimitChat
  const id = addGuest()
  buy(id, limit(former))
  await owner.call('stripeInitiateService', id, null)
  if (byTeam) await owner.call('updateConfigChatClient', id, byTeam, byTeam)
  await owner.call('stripeChangeToOtherSub', id, null, limit(next))
  expect(limitOf()).toBe(now)
  at('2027-03-01T10:00:00Z')
  expect(limitOf()).toBe(later)
})

const limitChat = (numLimitChat: string): Automation => ({ type: 'limitChat', numLimitChat })

test.each([
  ['without a limit', [], 50],
  ['with fewer messages than the team has set', [limitChat('30')], 30],
  ['with as many messages', [limitChat('50')], 50],
])(
  'a client who returns to a plan %s before the next payment gets no additional messages',
  async (_, automations, later) => {
    const [id, plan] = [addGuest(), addPlan({ automations })]
    buy(id, plan)
    await owner.call('stripeInitiateService', id, null)
    await owner.call('updateConfigChatClient', id, 50, 2)
    for (const next of [addPlan({ automations: [limitChat('10')] }), plan])
      await owner.call('stripeChangeToOtherSub', id, null, next)
    expect(dataOf(id).configChat).toMatchObject({ numLimitChat: 50, msgPendingSend: 2 })
    at('2027-03-01T10:00:00Z')
    expect(dataOf(id).configChat!.numLimitChat).toBe(later)
  },
)

test('a chat limit of an add-on, a tag or the team outlasts the former plan', async () => {
  transaction(() =>
    db.Tags.insert({
      name: 'poco',
      type: 'client',
      professionalId: PROFESSIONAL,
      automations: [limitChat('5')],
      createdAt: START,
    }),
  )
  const ids = [addGuest(), addGuest(), addGuest(), addGuest()] as const
  const [withAddon, withTag, byTeam, raised] = ids
  for (const id of ids) {
    buy(id, addPlan({ automations: id === raised ? [] : [limitChat('10')] }))
    await owner.call('stripeInitiateService', id, null)
  }
  const giveAddon = (id: string, limit: string) =>
    transaction(() => runAutomations(id, [limitChat(limit)], { bought: 'addon', productId: 'sampleAddon1' }))
  for (const id of [withAddon, raised]) giveAddon(id, '100')
  await owner.call('updateConfigChatClient', byTeam, 20, 20)
  giveAddon(byTeam, '30')
  for (const id of [withAddon, byTeam]) await owner.call('stripeChangeToOtherSub', id, null, addPlan())
  const givesTag: Automation = { type: 'clientTags', tags: ['poco'] }
  await owner.call('stripeChangeToOtherSub', withTag, null, addPlan({ automations: [givesTag] }))
  await owner.call('stripeChangeToOtherSub', raised, null, addPlan({ automations: [limitChat('20')] }))
  at('2027-03-01T10:00:00Z')
  expect(ids.map(id => dataOf(id).configChat?.numLimitChat)).toEqual([100, 5, 30, 100])
})

test.each([
  ['fewer messages than the former plan', '30', 50, 30],
  ['more messages than the former plan', '70', 70, 70],
  ['fewer messages than the new plan', '5', 50, 10],
])(
  'an add-on with %s still counts after a smaller add-on and the first payment of a smaller plan',
  async (_, ofAddon, now, later) => {
    const id = addGuest()
    buy(id, addPlan({ automations: [limitChat('50')] }))
    await owner.call('stripeInitiateService', id, null)
    await owner.call('stripeChangeToOtherSub', id, null, addPlan({ automations: [limitChat('10')] }))
    const addons = { sampleAddon1: [limitChat(ofAddon)], sampleAddon2: [limitChat('5')] }
    transaction(() => {
      for (const [productId, automations] of Object.entries(addons)) {
        db.Addons.change(productId, draft => (draft.automations = automations))
        runAutomations(id, automations, { bought: 'addon', productId })
      }
    })
    expect(dataOf(id).configChat!.numLimitChat).toBe(now)
    for (const payment of ['2027-03-01T10:00:00Z', '2027-04-01T10:00:00Z']) {
      at(payment)
      expect(dataOf(id).configChat!.numLimitChat).toBe(later)
    }
  },
)

test('an add-on without a limit outlasts a plan without a limit, even if this plan was renewed before', async () => {
  const [id, unlimited] = [addGuest(), [limitChat('-1')]]
  buy(id, addPlan({ automations: unlimited }))
  await owner.call('stripeInitiateService', id, null)
  transaction(() => runAutomations(id, unlimited, { bought: 'addon', productId: 'sampleAddon1' }))
  at('2027-03-01T10:00:00Z')
  await owner.call('stripeChangeToOtherSub', id, null, addPlan())
  at('2027-04-01T10:00:00Z')
  expect(dataOf(id).configChat!.numLimitChat).toBe(-1)
})

test('ends a plan that is not paid in time, and keeps an invoice open only for a period that was used', async () => {
  const [never, once, leaving] = [addGuest(), addGuest(), addGuest()]
  buy(never, addPlan(), { card: 'failed' })
  for (const id of [once, leaving]) buy(id, addPlan({ trialPeriod: 7 }), { card: 'failed' })
  at('2027-02-08T10:00:00Z')
  expect([dataOf(never).status, dataOf(once).status]).toEqual(['incomplete_expired', 'past_due'])
  expect(endOf(once)).toBe('2027-02-15')
  await owner.call('stripeCancelSubscription', dataOf(leaving).stripeSubscription!, null, 'Cliente')
  at('2027-03-08T10:00:00Z')
  expect([dataOf(once).status, dataOf(leaving).status]).toEqual(['canceled', 'canceled'])
  expect([invoicesOf(never), invoicesOf(once)]).toEqual([['5000 void'], ['5000 open']])
  const subjects = mailsNewestFirst().map(({ subject }) => subject)
  expect(subjects.filter(subject => subject === 'Nora: su plan ha terminado')).toHaveLength(2)
  await owner.call('voidOpenInvoices', once, false)
  expect(invoicesOf(once)).toEqual(['5000 void'])
})

test('continues a plan if its invoice is voided after a payment in cash, and takes no second payment', async () => {
  const id = addGuest()
  buy(id, addPlan({ trialPeriod: 7, automations: [VOUCHER_OFFER] }), { card: 'failed' })
  at('2027-02-08T10:00:00Z')
  const address = `${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`
  await owner.call('voidOpenInvoices', id, true)
  await fetch(address, { method: 'POST' })
  expect([dataOf(id).status, endOf(id), invoicesOf(id)]).toEqual(['active', '2027-03-07', ['5000 void']])
  expect(dataOf(id).sessionVouchers).toHaveLength(1)
  at('2027-03-08T10:00:00Z')
  expect([dataOf(id).status, invoicesOf(id)]).toEqual(['past_due', ['5000 void', '5000 open']])
  // The client pays while the trainer still sees the open invoice.
  await payInvoice(id)
  expect(await codeOf(owner.call('voidOpenInvoices', id, true))).toBe('nothingOwed')
})

test('counts a coupon as used if the payment with the coupon is made in cash', async () => {
  addCoupon('EFECTIVO', { percent_off: 20, max_redemptions: 1 })
  const id = addGuest()
  buy(id, addPlan({ trialPeriod: 7 }), { card: 'failed' })
  await owner.call('stripeUpdateCouponSubscription', dataOf(id).stripeSubscription!, 'EFECTIVO', null)
  at('2027-02-08T10:00:00Z')
  await owner.call('voidOpenInvoices', id, true)
  expect([dataOf(id).status, invoicesOf(id)]).toEqual(['active', ['4000 void']])
  expect(() => buy(addGuest(), addPlan(), { coupon: 'EFECTIVO' })).toThrow('couponEnded')
})

test('cancels a planned archiving that would end the period early that the client pays', async () => {
  const id = addGuest()
  const setData = (changes: object) =>
    transaction(() => db.Clients.change(id, draft => void Object.assign(draft.subscriptionData, changes)))
  buy(id, addPlan({ trialPeriod: 7 }), { card: 'failed' })
  at('2027-02-08T10:00:00Z')
  setData({ archived: true })
  expect(await codeOf(owner.call('voidOpenInvoices', id, true))).toBe('planRuns')
  setData({ archived: undefined, archivedAt: new Date('2027-02-10T11:00:00Z') })
  await payInvoice(id)
  expect([dataOf(id).status, dataOf(id).archivedAt]).toEqual(['active', undefined])
  expect(mailsNewestFirst().map(({ subject }) => subject)).toContain(
    'Nora ya no se archivará el miércoles, 10 feb 2027',
  )
})

test('tells the owner if a change to a longer plan cancels a planned archiving', async () => {
  const id = addGuest()
  buy(id, addPlan())
  await owner.call('updateClientAccount', { _id: id, archivedAt: new Date('2027-03-20T11:00:00Z') }, false)
  await owner.call('stripeChangeToOtherSub', id, null, addPlan({ frecuency: '3' }))
  expect(dataOf(id).archivedAt).toBeUndefined()
  expect(mailsNewestFirst().map(({ subject }) => subject)).toContain(
    'Nora ya no se archivará el sábado, 20 mar 2027',
  )
})

test.each([
  ['2027-02-05', true],
  ['2027-02-10', false],
])('archives a client on %s as planned before a trial until 7 February: %s', async (day, isArchived) => {
  const id = addGuest()
  await owner.call('updateClientAccount', { _id: id, archivedAt: new Date(`${day}T11:00:00Z`) }, false)
  buy(id, addPlan({ trialPeriod: 7 }))
  at('2027-02-11T10:00:00Z')
  expect([!!dataOf(id).archived, invoicesOf(id)]).toEqual([isArchived, isArchived ? [] : ['5000 paid']])
})

test('does not list a plan that never started among the plans that have ended', async () => {
  const [never, once] = [addGuest(), addGuest()]
  buy(never, addPlan(), { card: 'failed' })
  buy(once, addPlan({ trialPeriod: 1 }))
  await owner.call('stripeCancelSubscription', dataOf(once).stripeSubscription!, null, 'Entrenador')
  at('2027-02-02T10:00:00Z')
  expect([dataOf(never).status, dataOf(once).status]).toEqual(['incomplete_expired', 'canceled'])
  const end = await owner.subscribe('allClientsToDashboardPT', 'ended', 100)
  const ids = owner.documents('Clients').map(({ _id }) => _id)
  end()
  expect([ids.includes(never), ids.includes(once)]).toEqual([false, true])
})

test('refuses to cancel a subscription that has ended, or to void its invoice as if it continued', async () => {
  const [never, once] = [addClientIn('Europe/Madrid'), addClientIn('Europe/Madrid')]
  buy(never, addPlan(), { card: 'failed' })
  await owner.call('stripeInitiateService', never, null)
  buy(once, addPlan({ trialPeriod: 7 }), { card: 'failed' })
  at('2027-02-08T10:00:00Z')
  at('2027-02-17T10:00:00Z')
  const ended = [never, once].map(dataOf)
  expect(ended.map(({ status }) => status)).toEqual(['incomplete_expired', 'canceled'])
  const mails = db.Outbox.count()
  const calls = [
    ...ended.map(({ stripeSubscription }) =>
      owner.call('stripeCancelSubscription', stripeSubscription!, null, 'Entrenador'),
    ),
    owner.call('voidOpenInvoices', once, true),
  ]
  expect(await Promise.all(calls.map(codeOf))).toEqual(['done', 'subscriptionEnded', 'subscriptionEnded'])
  expect([...[never, once].map(dataOf), invoicesOf(once)]).toEqual([...ended, ['5000 open']])
  expect(db.Outbox.count()).toBe(mails)
})

test('mails changes of a plan by the client to the trainer and by the trainer to the client', async () => {
  const [plan, other] = [addPlan({ name: 'Oro' }), addPlan({ name: 'Plata' })]
  const id = CLIENT
  await owner.call('stripeChangeToGuest', id, null)
  buy(id, plan)
  const held = () => dataOf(id).stripeSubscription!
  const news = async (call: Promise<unknown>) => {
    const before = db.Outbox.count()
    await call
    return db.Outbox.find()
      .slice(before)
      .map(({ to, subject }) => [to, subject])
  }
  const [{ professional, client: payer }, name] = [ACCOUNTS, fullName(db.Clients.findOne(id)!)]
  expect(await news(someClient.call('stripeCancelSubscription', held(), null, 'Cliente'))).toEqual([
    [professional, `${name} ha cancelado «Oro»`],
  ])
  expect(await news(owner.call('stripeReactivateSubscription', held(), null))).toEqual([
    [payer, '«Oro» se renovará'],
  ])
  expect(await news(someClient.call('stripeChangeToOtherSub', id, null, other))).toEqual([
    [professional, `${name} se ha cambiado a «Plata»`],
  ])
  expect(mailsNewestFirst()[0]!.text).toContain('Después del periodo actual pagará 50,00 €.')
  expect(await news(owner.call('stripeCancelSubscription', held(), null, 'Entrenador'))).toEqual([
    [payer, '«Plata» no se renovará'],
  ])
  at('2027-02-02T10:00:00Z')
  expect(await news(owner.call('stripeInitiateService', id, null))).toEqual([[payer, '«Plata» ha empezado']])
})

test('accepts the payment of a refused renewal for seven days, and informs the trainer at once', async () => {
  const [monthly, yearly, never] = ['1', '12', '12'].map((frecuency, index) => {
    const id = addGuest()
    const email = index < 2 ? `${id}@example.com` : undefined
    transaction(() => db.Clients.change(id, client => (client.personalData.email = email)))
    buy(id, addPlan({ trialPeriod: 7, frecuency }), { card: 'failed' })
    return id
  }) as [string, string, string]
  at('2027-02-07T12:00:00Z')
  const told = mailsNewestFirst().filter(({ text }) => text.includes('hasta el domingo, 14 feb 2027'))
  const toTrainer = told.filter(({ to }) => to === ACCOUNTS.professional)
  expect([toTrainer.length, told.length]).toEqual([3, 5])
  expect(
    toTrainer.filter(({ text }) => text.includes('Avísale tú')),
    'no email',
  ).toHaveLength(1)
  at('2027-02-14T22:30:00Z')
  for (const id of [monthly, yearly]) await payInvoice(id)
  expect([monthly, yearly].map(endOf)).toEqual(['2027-03-07', '2028-02-07'])
  await owner.call('stripeCancelSubscription', dataOf(yearly).stripeSubscription!, null, 'Cliente')
  expect(endOf(yearly), 'the paid year remains').toBe('2028-02-07')
  at('2027-02-14T23:00:00Z')
  expect([monthly, yearly, never].map(id => dataOf(id).status)).toEqual(['active', 'active', 'canceled'])
})

test('gives 24 hours to pay a refused first payment, and then links back to the plan', async () => {
  const id = addGuest()
  transaction(() => db.Clients.change(id, client => (client.personalData.email = 'nora@example.com')))
  const plan = addPlan()
  buy(id, plan, { card: 'failed' })
  expect(mailsNewestFirst()[0]!.text).toContain('en las 24 horas siguientes al intento de cobro')
  const address = `${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`
  at('2027-02-01T10:01:00Z')
  expect(await (await fetch(address)).text()).toMatch(new RegExp(`/checkout-form/.*product=${plan}`))
})

test('gives seven days to pay a renewal that was refused after the server had been stopped', async () => {
  const id = addGuest()
  buy(id, addPlan({ trialPeriod: 7, automations: [VOUCHER_OFFER] }), { card: 'failed' })
  at('2027-04-01T10:00:00Z')
  expect([dataOf(id).status, endOf(id)]).toEqual(['past_due', '2027-04-08'])
  at('2027-04-07T10:00:00Z')
  await payInvoice(id)
  // The month that is over is not charged.
  at('2027-05-06T10:00:00Z')
  expect([invoicesOf(id), dataOf(id).sessionVouchers!.length]).toEqual([['5000 paid'], 1])
  at('2027-05-07T12:00:00Z')
  expect([invoicesOf(id), dataOf(id).sessionVouchers!.length]).toEqual([['5000 paid', '5000 paid'], 2])
})

test('voids the invoices of plans that never started, and restores archived clients who pay a debt', async () => {
  const [never, once] = [addGuest(), addGuest()]
  buy(never, addPlan(), { card: 'failed' })
  const { stripeSubscription, stripeCustomer: customer } = dataOf(never)
  await owner.call('stripeCancelSubscription', stripeSubscription!, null, 'Entrenador')
  expect(await codeOf(owner.call('stripeReactivateSubscription', stripeSubscription!, null))).toBe(
    'subscriptionEnded',
  )
  buy(never, addPlan(), { card: 'failed' })
  await owner.call('stripeChangeToGuest', never, null)
  expect(db.CardInvoices.find({ customer }).map(({ status }) => status)).toEqual(['void', 'void'])

  buy(once, addPlan({ trialPeriod: 7 }), { card: 'failed' })
  const gone = addGuest()
  buy(gone, addPlan({ trialPeriod: 7 }), { card: 'failed' })
  at('2027-02-08T10:00:00Z')
  const owed = { customer: dataOf(gone).stripeCustomer! }
  await owner.call('deleteClient', gone)
  expect(db.CardInvoices.find(owed).map(({ status }) => status)).toEqual(['void'])

  await owner.call('archiveClient', { clientId: once })
  await payInvoice(once)
  expect(dataOf(once).status).toBe('active')
  expect(dataOf(once).archived).toBeUndefined()
})

test('charges recent periods after the server was stopped, but no periods of long ago', () => {
  const [yearly, monthly] = [addGuest(), addGuest()]
  buy(yearly, addPlan({ trialPeriod: 1, frecuency: '12' }))
  buy(monthly, addPlan({ trialPeriod: 1 }))
  at('2027-07-15T10:00:00Z')
  expect(invoicesOf(yearly)).toEqual(['5000 paid'])
  expect(invoicesOf(monthly)).toHaveLength(3)
})

test('charges a new plan only with the next payment, and renews a canceled subscription', async () => {
  const id = addGuest()
  buy(id, addPlan({ trialPeriod: 10 }))
  const { stripeSubscription } = dataOf(id)
  await owner.call('stripeCancelSubscription', stripeSubscription!, null, 'Entrenador')
  expect(dataOf(id)).toMatchObject({ cancel_at_period_end: true })
  const quarterly = addPlan({ name: 'Trimestre', price: 120, frecuency: '3', firstMonthExtra: 150 })
  await owner.call('sendPlanToActiveGuest', id, quarterly)
  await owner.call('archiveClient', { clientId: id })
  await owner.call('stripeChangeToOtherSub', id, stripeSubscription, quarterly)
  expect(await codeOf(owner.call('stripeChangeToOtherSub', id, stripeSubscription, quarterly))).toBe(
    'samePlan',
  )
  expect(dataOf(id).waitingForOfferedPlan).toBe(false)
  at('2027-05-09T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['15000 paid'])
  at('2027-05-10T12:00:00Z')
  expect(invoicesOf(id)).toEqual(['15000 paid', '12000 paid'])
})

test('keeps the paid month if the plan changes before the service starts, and then charges whole periods', async () => {
  const id = addGuest()
  buy(id, addPlan())
  const quarterly = addPlan({ name: 'Trimestre', price: 120, frecuency: '3' })
  await owner.call('stripeChangeToOtherSub', id, dataOf(id).stripeSubscription, quarterly)
  await owner.call('stripeInitiateService', id, null)
  at('2027-02-28T12:00:00Z')
  expect(invoicesOf(id)).toEqual(['5000 paid', '12000 paid'])
  expect(dataOf(id).current_period_end!.toISOString()).toContain('2027-05-28')
})

test('voids the first invoice when a client cancels before paying it, and allows another plan at once', async () => {
  const id = addGuest()
  buy(id, addPlan(), { card: 'failed' })
  await owner.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Entrenador')
  expect(dataOf(id)).toMatchObject({ status: 'incomplete_expired', cancel_at_period_end: false })
  expect(invoicesOf(id)).toEqual(['5000 void'])
  expect(buy(id, addPlan({ name: 'Otro' }))).toBe('active')
})

test('does not let the trainer charge the card of a client who has canceled an unpaid plan', async () => {
  const id = CLIENT
  await owner.call('stripeChangeToGuest', id, null)
  buy(id, addPlan(), { card: 'failed' })
  await someClient.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Cliente')
  const other = addPlan({ name: 'Otro' })
  expect(await codeOf(owner.call('stripeChangeToOtherSub', id, null, other))).toBe('subscriptionEnded')
  expect(buy(id, other)).toBe('active')
  const cancel = someClient.call(
    'stripeCancelSubscription',
    dataOf(id).stripeSubscription!,
    null,
    'Cliente',
    'ifUnpaid',
  )
  expect(await codeOf(cancel), 'from a page that shows the plan as unpaid').toBe('planPaid')
})

test('charges renewals to the card that has paid an open invoice', async () => {
  const id = addGuest()
  buy(id, addPlan({ trialPeriod: 1 }), { card: 'failed' })
  at('2027-02-01T12:00:00Z')
  expect(dataOf(id).status).toBe('past_due')
  await payInvoice(id)
  at('2027-03-01T12:00:00Z')
  expect([dataOf(id).status, ...invoicesOf(id)]).toEqual(['active', '5000 paid', '5000 paid'])
})

test('ends a canceled subscription with its period, unless it is renewed before', async () => {
  const [id, back] = [addGuest(), addGuest()]
  for (const clientId of [id, back]) {
    buy(clientId, addPlan({ trialPeriod: 10 }))
    await owner.call('stripeCancelSubscription', dataOf(clientId).stripeSubscription!, null, 'Entrenador')
  }
  await owner.call('archiveClient', { clientId: back })
  await owner.call('stripeReactivateSubscription', dataOf(back).stripeSubscription!, null)
  expect(dataOf(back).archived, 'nothing was paid yet').toBe(true)
  at('2027-02-11T10:00:00Z')
  expect(dataOf(back).archived).toBeUndefined()
  expect([dataOf(id).status, dataOf(back).status]).toEqual(['canceled', 'active'])
  expect([invoicesOf(id), invoicesOf(back)]).toEqual([[], ['5000 paid']])
  expect(await codeOf(owner.call('stripeReactivateSubscription', dataOf(id).stripeSubscription!, null))).toBe(
    'subscriptionEnded',
  )
  expect(buy(id, addPlan({ name: 'Otro' }))).toBe('active')
  await owner.call('stripeChangeToGuest', back, null)
  expect(dataOf(back)).toMatchObject({ status: 'activeGuest', plan_name: 'Invitado' })
  at('2027-04-11T10:00:00Z')
  expect(invoicesOf(back)).toEqual(['5000 paid'])
})

test('starts the service and the paid period on the day that was chosen last', async () => {
  const id = addGuest()
  buy(id, addPlan({ frecuency: '3' }))
  await owner.call('stripeChangeToOtherSub', id, null, addPlan({ name: 'Al mes' }))
  const day = (date: string) => new Date(`${date}T00:00:00Z`)
  const start = { clientInfo: { _id: id }, newStartDate: day('2027-02-10') }
  const { _id: scheduleId } = await owner.call('insertStartPlanSchedule', start)
  const today = owner.call('updateStartPlanSchedule', { scheduleId, newStartDate: day('2027-01-31') })
  expect(await codeOf(today)).toBe('startPast')
  await owner.call('updateStartPlanSchedule', { scheduleId, newStartDate: day('2027-02-12') })
  expect(await owner.call('getAutomationStartDate', { clientId: id })).toMatchObject({
    date: day('2027-02-12'),
  })
  at('2027-02-11T22:59:00Z')
  expect(dataOf(id).planActive).toBe(false)
  at('2027-02-11T23:00:00Z')
  expect(dataOf(id)).toMatchObject({ planActive: true, current_period_end: new Date('2027-05-11T22:00:00Z') })
  expect(await owner.call('getAutomationStartDate', { clientId: id })).toBeUndefined()
})

test('does not discount one payment too many if the plan is changed before its service starts', async () => {
  const id = addGuest()
  addCoupon('CUATRO', { percent_off: 10, duration: 'repeating', duration_in_months: 4 })
  buy(id, addPlan({ frecuency: '3' }), { coupon: 'CUATRO' })
  await owner.call('stripeChangeToOtherSub', id, null, addPlan({ name: 'Al mes' }))
  await owner.call('stripeInitiateService', id, null)
  for (const day of ['2027-05-01', '2027-05-31']) at(`${day}T10:00:00Z`)
  expect(invoicesOf(id)).toEqual(['4500 paid', '4500 paid', '5000 paid'])
})

test('discounts one payment if the clocks skip the time of this payment', async () => {
  setNow(new Date('2027-02-28T01:30:00Z'))
  const id = addGuest()
  buy(id, addPlan())
  await owner.call('stripeInitiateService', id, null)
  addCoupon('MARZO', { percent_off: 10, duration: 'repeating', duration_in_months: 1 })
  await owner.call('stripeUpdateCouponSubscription', dataOf(id).stripeSubscription!, 'MARZO', null)
  for (const day of ['2027-03-29', '2027-04-29']) at(`${day}T10:00:00Z`)
  expect(invoicesOf(id)).toEqual(['5000 paid', '4500 paid', '5000 paid'])
})

test('discounts the same payments after a change of plan, even if an older version has stored an end between two of them', async () => {
  const id = addGuest()
  addCoupon('VERANO', { percent_off: 10, duration: 'repeating', duration_in_months: 3 })
  buy(id, addPlan({ automations: [{ type: 'initiatePlan', startDate: 'buyDaySP' }] }), { coupon: 'VERANO' })
  at('2027-02-01T10:00:00Z')
  const { stripeSubscription } = dataOf(id)
  transaction(() =>
    db.CardSubscriptions.change(stripeSubscription!, draft => {
      draft.discount!.end = new Date('2027-04-03T10:00:00Z')
    }),
  )
  const other = addPlan({ name: 'Plata', price: 60 })
  const { cents } = await owner.call('returnNextPayment', id, other)
  await owner.call('stripeChangeToOtherSub', id, null, other, cents)
  for (const day of ['2027-03-01', '2027-03-29', '2027-04-29']) at(`${day}T10:00:00Z`)
  expect([cents, invoicesOf(id)]).toEqual([5400, ['4500 paid', '5400 paid', '5400 paid', '6000 paid']])
})

test('renews a plan after its first payment, even if an old document does not say that the service has started', async () => {
  const id = addGuest()
  buy(id, addPlan(), { card: 'failed' })
  transaction(() => db.Clients.change(id, ({ subscriptionData }) => void delete subscriptionData.planActive))
  await payInvoice(id)
  at('2027-03-01T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['5000 paid', '5000 paid'])
})

test('adds the price of the plan to subscriptions from older versions', async () => {
  const waiting = db.Clients.findOne({
    'subscriptionData.status': 'active',
    'subscriptionData.planActive': false,
    'subscriptionData.stripeCustomer': { $ne: null },
  })!
  const { stripeSubscription: old } = waiting.subscriptionData
  const { _id, account, customer, paidUntil, endsThen } = db.CardSubscriptions.findOne(old!)!
  transaction(() => {
    db.CardSubscriptions.remove(_id)
    db.CardSubscriptions.insert({ _id, account, customer, paidUntil, endsThen } as never)
  })
  transaction(chargeOldSubscriptions)
  await owner.call('stripeInitiateService', waiting._id, null)
  const { stripeSubscription, planActive } = dataOf(waiting._id)
  expect([planActive, db.CardSubscriptions.findOne(stripeSubscription!)!.months]).toEqual([true, 1])
})

test.each([
  ['2027-02-28', ['2027-03-01', '2027-03-29', '2027-04-29']],
  ['2027-03-05', ['2027-03-06', '2027-04-06', '2027-05-06']],
])('applies the coupon of an old subscription to all its payments after a trial until %s', (day, days) => {
  const id = addGuest()
  const plan_name = 'Con prueba'
  addPlan({ name: plan_name })
  const coupon = { id: 'DOS', duration: 'repeating', duration_in_months: 2, percent_off: 10 }
  const trialEnd = new Date(`${day}T10:00:00Z`)
  const trial = { status: 'trialing', start_date: START, current_period_end: trialEnd }
  const stored = { plan_name, coupon, ...trial, stripeCustomer: `old ${day}`, stripeSubscription: 'old' }
  transaction(() => {
    db.Clients.change(id, ({ subscriptionData }) => void Object.assign(subscriptionData, stored))
    chargeOldSubscriptions()
  })
  for (const later of days) at(`${later}T10:00:00Z`)
  expect(invoicesOf(id)).toEqual(['4500 paid', '4500 paid', '5000 paid'])
})

test('renews a plan on the first of each month, also after the change to winter time', async () => {
  const id = addGuest()
  buy(id, addPlan())
  const newStartDate = new Date('2027-08-01T00:00:00Z')
  await owner.call('insertStartPlanSchedule', { clientInfo: { _id: id }, newStartDate })
  const ends = ['2027-08-15', '2027-09-15', '2027-10-15', '2027-11-15'].map(day => {
    at(`${day}T12:00:00Z`)
    return dayIn('Europe/Madrid', dataOf(id).current_period_end!)
  })
  expect(ends).toEqual(['2027-09-01', '2027-10-01', '2027-11-01', '2027-12-01'])
})

test('lets a client without a password choose one by the mail that offers a plan', async () => {
  const personalData = { name: 'Iris', surname: 'Roca', email: 'iris@example.com' }
  const record = { personalData, subscriptionData: {}, evolution: {} }
  const id = await owner.call('createClient', record, PROFESSIONAL, personalData.email, 'clientInvitation')
  await owner.call('sendPlanToActiveGuest', id, addPlan())
  expect(mailsNewestFirst()[0]).toMatchObject({
    to: personalData.email,
    html: expect.stringContaining('/nueva-contrasena/'),
  })
})

test('lets only the owner offer a plan that is not for all clients', async () => {
  const { collaborator } = server
  transaction(() =>
    db.Professionals.change(PROFESSIONAL, ({ preferences }) => {
      preferences!.colab!.addNewClientsCol = true
    }),
  )
  const offer = (who: TestClient, plan: string, email: string) => {
    const personalData = { name: 'Iris', surname: 'Roca', email }
    const record = { personalData, subscriptionData: { offeredPlans: [{ plan }] }, evolution: {} }
    return codeOf(who.call('createClient', record, PROFESSIONAL, email, 'clientInvitation'))
  }
  const [hidden, open] = [addPlan(), addPlan({ visibleAllClients: true })]
  expect(await offer(collaborator, hidden, 'hidden@example.com')).toBe('planGone')
  expect(await offer(collaborator, open, 'open@example.com')).toBe('done')
  expect(await offer(owner, hidden, 'hidden@example.com')).toBe('done')
})

test('stops waiting for an offered plan that is withdrawn or removed', async () => {
  const id = addGuest()
  const [one, other] = [addPlan(), addPlan()]
  expect(await owner.call('sendPlanToActiveGuest', id, one), 'no mail is sent').toBe(false)
  await owner.call('sendPlanToActiveGuest', id, other)
  await owner.call('updateOfferedPlans', one, id)
  expect(dataOf(id)).toMatchObject({ waitingForOfferedPlan: true, offeredPlans: [{ plan: other }] })
  await owner.call('updateRemovedPlanField', other)
  expect(dataOf(id)).toMatchObject({ waitingForOfferedPlan: false, offeredPlans: [] })
})

test.each<[Partial<Client['subscriptionData']>, plan: string, boolean]>([
  [{ status: 'active', plan_name: 'Nutrición', plan_id: 'samplePlan3' }, 'samplePlan1', true],
  [{ status: 'active', plan_name: 'Otro nombre', plan_id: 'samplePlan3' }, 'samplePlan3', false],
  [{ status: 'canceled', plan_name: 'Nutrición', plan_id: 'samplePlan3' }, 'samplePlan3', true],
  [{}, 'strangerPlan', false],
])('checks whether a client with %o can choose the plan %s: %s', async (data, productId, can) => {
  const { _id: userId } = db.Users.findOne({ email: ACCOUNTS.client })!
  const { _id: clientId } = db.Clients.findOne({ userId })!
  transaction(() => db.Clients.change(clientId, client => void Object.assign(client.subscriptionData, data)))
  expect(await someClient.call('validSubscriptionPlansToCLient', { clientId, productId })).toBe(can)
})
