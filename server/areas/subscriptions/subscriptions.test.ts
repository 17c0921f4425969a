import { afterAll, beforeEach, expect, test } from 'vitest'
import type { Client } from '@/both/contract/clients'
import { fullName } from '@/both/people'
import { setNow } from '../../time/clock'
import { ACCOUNTS, CLIENT, PROFESSIONAL } from '../../demo/core'
import { chargeOldSubscriptions } from '../../demo/subscriptions'
import { mailsNewestFirst } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { codeOf, startTeamServer, type TestClient } from '../../testing'
import { dayIn } from '../../time/timeZones'
import { openInvoiceUrl } from '.'
import { addCoupon, addGuest, addPlan, at, buy, dataOf, invoicesOf } from '../../testingPlans'

const server = await startTeamServer()
const { owner, client: someClient } = server
afterAll(server.stop)

const START = new Date('2027-01-31T10:00:00Z')
beforeEach(() => setNow(START))
afterAll(() => setNow(null))

const PACK = {
  type: 'sessionsBonus',
  name: 'Dos al mes',
  sessions: '2',
  generatedBy: 'SUBPLAN',
  renew: { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '1' },
} as const

const payInvoice = (id: string) =>
  fetch(`${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`, { method: 'POST' })
const endOf = (id: string) => dayIn('Europe/Madrid', dataOf(id).current_period_end!)

test('a plan is paid at once and then each month, from the day on which the service begins', async () => {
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
  expect(() => buy(id, addPlan({ name: 'Plata' }))).toThrow('Ya tienes un plan')

  at('2027-03-05T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['8000 paid'])
  await owner.call('stripeInitiateService', id, null)
  at('2027-04-04T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['8000 paid'])
  at('2027-06-06T10:00:00Z')
  expect(invoicesOf(id)).toEqual(['8000 paid', '5000 paid', '5000 paid', '5000 paid'])
})

test('who begins on the last day of a month pays on the last day of each month', () => {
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

test('a coupon counts for as many payments as it says, and is told as long as one is ahead', async () => {
  addCoupon('TRES', { amount_off: 6000, currency: 'eur', duration: 'repeating', duration_in_months: 2 })
  addCoupon('UNA', { percent_off: 25, max_redemptions: 1 })
  const planId = addPlan({ trialPeriod: 1 })
  const [id, other] = [addGuest(), addGuest()]
  buy(id, planId, { coupon: 'TRES' })
  buy(other, planId, { coupon: 'UNA' })
  expect(() => buy(addGuest(), planId, { coupon: 'UNA' })).toThrow('cupón')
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

test('a coupon counts as used when the money arrives, or when a trial begins', async () => {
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

test('a coupon for one is used by one, also while its buyer has not paid yet', () => {
  addCoupon('PARAUNO', { percent_off: 50, duration: 'forever', max_redemptions: 1 })
  const buyWith = (how = {}) => buy(addGuest(), addPlan(), { ...how, coupon: 'PARAUNO' })
  buyWith({ card: 'failed' })
  expect(() => buyWith()).toThrow('cupón')
  at('2027-02-01T10:00:01Z')
  expect(buyWith()).toBe('active')
  expect(() => buyWith()).toThrow('cupón')
})

test('what a plan gives comes with the money, and is renewed for those alone who keep the plan', async () => {
  const planId = addPlan({ automations: [{ type: 'iniChat', message: 'Hola' }, PACK] })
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

test('who changes plans again and again gets only the sessions that are paid', async () => {
  const { _id: userId } = db.Users.findOne({ email: ACCOUNTS.client })!
  const { _id: id, subscriptionData } = db.Clients.findOne({ userId })!
  await owner.call('stripeChangeToGuest', id, subscriptionData.stripeSubscription)
  transaction(() => db.Clients.change(id, client => delete client.subscriptionData.sessionVouchers))
  buy(id, addPlan({ trialPeriod: 7 }))
  const plans = ['Uno', 'Dos'].map(name => addPlan({ name, automations: [{ ...PACK, name }] }))
  for (const plan of [...plans, ...plans]) await someClient.call('stripeChangeToOtherSub', id, null, plan)
  expect(dataOf(id).sessionVouchers).toBeUndefined()
  at('2027-02-07T12:00:00Z')
  expect(dataOf(id).sessionVouchers).toMatchObject([{ name: 'Dos' }])
})

test('who does not pay in time has no plan any more, and owes only what was used', async () => {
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
  expect(subjects.filter(subject => subject === 'El plan de Nora ha terminado')).toHaveLength(2)
  await owner.call('voidOpenInvoices', once)
  expect(invoicesOf(once)).toEqual(['5000 void'])
})

test('what one side settles about a plan is told to the other, also before the service has begun', async () => {
  const [plan, other] = [addPlan({ name: 'Oro' }), addPlan({ name: 'Plata' })]
  const id = CLIENT
  await owner.call('stripeChangeToGuest', id, null)
  buy(id, plan)
  const held = () => dataOf(id).stripeSubscription!
  const news = async (deed: Promise<unknown>) => {
    const before = db.Outbox.count()
    await deed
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
  expect(await news(owner.call('stripeCancelSubscription', held(), null, 'Entrenador'))).toEqual([
    [payer, '«Plata» no se renovará'],
  ])
  at('2027-02-02T10:00:00Z')
  expect(await news(owner.call('stripeInitiateService', id, null))).toEqual([[payer, '«Plata» ha empezado']])
})

test('a refused renewal can be paid to the end of the seventh day, and the trainer hears of it at once', async () => {
  const [monthly, yearly, never] = ['1', '12', '12'].map(frecuency => {
    const id = addGuest()
    transaction(() => db.Clients.change(id, client => (client.personalData.email = `${id}@example.com`)))
    buy(id, addPlan({ trialPeriod: 7, frecuency }), { card: 'failed' })
    return id
  }) as [string, string, string]
  at('2027-02-07T12:00:00Z')
  const told = mailsNewestFirst().filter(({ text }) => text.includes('hasta el 14/02/2027'))
  expect(told.filter(({ to }) => to === ACCOUNTS.professional)).toHaveLength(3)
  expect(told).toHaveLength(6)
  at('2027-02-14T22:30:00Z')
  for (const id of [monthly, yearly]) await payInvoice(id)
  expect([monthly, yearly].map(endOf)).toEqual(['2027-03-07', '2028-02-07'])
  await owner.call('stripeCancelSubscription', dataOf(yearly).stripeSubscription!, null, 'Cliente')
  expect(endOf(yearly), 'whoever has paid keeps the year').toBe('2028-02-07')
  at('2027-02-14T23:00:00Z')
  expect([monthly, yearly, never].map(id => dataOf(id).status)).toEqual(['active', 'active', 'canceled'])
})

test('a first payment that failed names its 24 hours, and its link then leads back to the plan', async () => {
  const id = addGuest()
  transaction(() => db.Clients.change(id, client => (client.personalData.email = 'nora@example.com')))
  const plan = addPlan()
  buy(id, plan, { card: 'failed' })
  expect(mailsNewestFirst()[0]!.text).toContain('en las próximas 24 horas')
  const address = `${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`
  at('2027-02-01T10:01:00Z')
  expect(await (await fetch(address)).text()).toMatch(new RegExp(`/checkout-form/.*product=${plan}`))
})

test('some days remain to pay a renewal that the bank has refused while the server stood still', async () => {
  const id = addGuest()
  buy(id, addPlan({ trialPeriod: 7, automations: [PACK] }), { card: 'failed' })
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

test('nobody owes what never began, and whoever pays a debt is no archived client', async () => {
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

test('a server that has stood still charges each period that still matters, and none of long ago', () => {
  const [yearly, monthly] = [addGuest(), addGuest()]
  buy(yearly, addPlan({ trialPeriod: 1, frecuency: '12' }))
  buy(monthly, addPlan({ trialPeriod: 1 }))
  at('2027-07-15T10:00:00Z')
  expect(invoicesOf(yearly)).toEqual(['5000 paid'])
  expect(invoicesOf(monthly)).toHaveLength(3)
})

test('a change of plan costs nothing until the next payment, and continues what was cancelled', async () => {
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

test('a change before the service begins keeps the month that is paid, and then counts whole periods', async () => {
  const id = addGuest()
  buy(id, addPlan())
  const quarterly = addPlan({ name: 'Trimestre', price: 120, frecuency: '3' })
  await owner.call('stripeChangeToOtherSub', id, dataOf(id).stripeSubscription, quarterly)
  await owner.call('stripeInitiateService', id, null)
  at('2027-02-28T12:00:00Z')
  expect(invoicesOf(id)).toEqual(['5000 paid', '12000 paid'])
  expect(dataOf(id).current_period_end!.toISOString()).toContain('2027-05-28')
})

test('whoever cancels before the first payment owes nothing, and can take another plan at once', async () => {
  const id = addGuest()
  buy(id, addPlan(), { card: 'failed' })
  await owner.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Entrenador')
  expect(dataOf(id)).toMatchObject({ status: 'incomplete_expired', cancel_at_period_end: false })
  expect(invoicesOf(id)).toEqual(['5000 void'])
  expect(buy(id, addPlan({ name: 'Otro' }))).toBe('active')
})

test('a card that has paid an open invoice pays the next ones, too', async () => {
  const id = addGuest()
  buy(id, addPlan({ trialPeriod: 1 }), { card: 'failed' })
  at('2027-02-01T12:00:00Z')
  expect(dataOf(id).status).toBe('past_due')
  await payInvoice(id)
  at('2027-03-01T12:00:00Z')
  expect([dataOf(id).status, ...invoicesOf(id)]).toEqual(['active', '5000 paid', '5000 paid'])
})

test('a cancelled subscription ends with its period, unless it is taken back', async () => {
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

test('the service begins on the day that was chosen last, and with it all that was paid', async () => {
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

test('data from before plans were charged get the price of their plan', async () => {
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

test('what begins with the first of a month is renewed with the first, also in winter', async () => {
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

test('whoever has no password yet chooses one by the mail that offers a plan', async () => {
  const personalData = { name: 'Iris', surname: 'Roca', email: 'iris@example.com' }
  const record = { personalData, subscriptionData: {}, evolution: {} }
  const id = await owner.call('createClient', record, PROFESSIONAL, personalData.email, 'clientInvitation')
  await owner.call('sendPlanToActiveGuest', id, addPlan())
  expect(mailsNewestFirst()[0]).toMatchObject({
    to: personalData.email,
    html: expect.stringContaining('/nueva-contrasena/'),
  })
})

test('a plan for those alone to whom it is offered is offered by the owner, whatever the call', async () => {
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
  expect(await offer(collaborator, hidden, 'hidden@example.com')).toBe('notFound')
  expect(await offer(collaborator, open, 'open@example.com')).toBe('done')
  expect(await offer(owner, hidden, 'hidden@example.com')).toBe('done')
})

test('an offer that is gone is not waited for', async () => {
  const id = addGuest()
  const [one, other] = [addPlan(), addPlan()]
  expect(await owner.call('sendPlanToActiveGuest', id, one), 'nobody is mailed').toBe(false)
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
])('a client with %o can take the plan %s: %s', async (data, productId, can) => {
  const { _id: userId } = db.Users.findOne({ email: ACCOUNTS.client })!
  const { _id: clientId } = db.Clients.findOne({ userId })!
  transaction(() => db.Clients.change(clientId, client => void Object.assign(client.subscriptionData, data)))
  expect(await someClient.call('validSubscriptionPlansToCLient', { clientId, productId })).toBe(can)
})
