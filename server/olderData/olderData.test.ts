import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { willBeCharged } from '@/both/clientSubscription'
import type { PurchasedAddon } from '@/both/contract/clients'
import type { FoodInMeal } from '@/both/contract/nutritionPlans'
import { mealsIn } from '@/both/nutrition'
import { now, setNow } from '../time/clock'
import { ACCOUNTS, CARD_ACCOUNT, CLIENT, clientId, COLLABORATORS, PROFESSIONAL } from '../demo/core'
import { givePlan } from '../areas/nutrition'
import { endSubscription } from '../areas/payments'
import { contentOf, storeFile } from '../http/files'
import { runDueWork, schedule } from '../work/dueWork'
import { completeOlderData } from './olderData'
import type { CardInvoice } from '../store/serverTables'
import { afterCommit, db, transaction, type Change } from '../store/store'
import { startTestServer } from '../testing'
import { addGuest, addPlan, at, buy, dataOf, invoicesOf } from '../testingPlans'

let server: Awaited<ReturnType<typeof startTestServer>>
beforeAll(async () => void (server = await startTestServer()))
afterEach(() => setNow(null))
afterAll(() => server.stop())

test('adds the plan and the day of the payment to older invoices', () => {
  const FIELDS = ['plan', 'paidAt', 'paidDay', 'isFirst'] as const
  const paid = () =>
    db.CardInvoices.find({ status: 'paid' }).map(invoice => FIELDS.map(field => invoice[field]))
  const before = paid()
  transaction(() => {
    db.Secrets.remove('complete paidPlans')
    for (const { _id } of db.CardInvoices.find())
      db.CardInvoices.change(_id, draft => FIELDS.forEach(field => delete draft[field]))
  })
  completeOlderData()
  expect(paid()).toEqual(before)
})

test('adds the days to payments, receipts and times of care only once', async () => {
  const owner = await server.connectAs(ACCOUNTS.professional)
  const goTo = (zone: string) => owner.call('registerActivityInApp', 'x', 'browser', '1', zone, 0)
  await goTo('Europe/Madrid')
  const money = [
    db.CardInvoices,
    db.CardCharges,
    db.CardMovements,
    db.CardPayouts,
  ] as (typeof db.CardInvoices)[]
  const days = () => money.map(table => table.find().map(({ day, paidDay }) => [day, paidDay]))
  const before = days()
  expect(before.flat().flat().filter(Boolean).length).toBeGreaterThan(1000)
  const [receipt] = db.Receipts.find({ clientId: CLIENT })
  transaction(() => {
    db.Secrets.remove('complete keptDays')
    for (const table of money)
      for (const { _id } of table.find())
        table.change(_id, draft => void Object.assign(draft, { day: undefined, paidDay: undefined }))
    const date = new Date('2027-01-31T23:00Z')
    // `date` is noon of 1 February in Auckland.
    db.Receipts.change(receipt!._id, draft => void Object.assign(draft, { date, payer: undefined }))
    db.CareTimes.insert({ _id: 'older', clientId: CLIENT, memberId: 'x', from: date as never })
  })
  completeOlderData()
  expect(days()).toEqual(before)
  expect(db.CareTimes.findOne('older')!.from).toBe('2027-02-01')
  expect(db.Receipts.findOne(receipt!._id)).toMatchObject({
    date: new Date('2027-02-01T12:00Z'),
    payer: { email: ACCOUNTS.client },
  })
  transaction(() => db.CareTimes.remove('older'))
  await goTo('Atlantic/Canary')
  completeOlderData()
  expect(days()).toEqual(before)
})

test('counts first payments for team members who got the client soon afterwards, but not if the client had a trainer', () => {
  const [first, second] = COLLABORATORS as [string, string]
  const ids = [addGuest(), addGuest()]
  const [unassigned, assigned] = ids as [string, string]
  const assign = (id: string, memberId: string) =>
    transaction(() =>
      db.Clients.change(id, ({ subscriptionData }) => (subscriptionData.collaboratorId = [memberId])),
    )
  const invoiceOf = (id: string) => db.CardInvoices.findOne({ customer: dataOf(id).stripeCustomer })!
  at('2027-01-10T10:00Z')
  assign(assigned, first)
  for (const id of ids) buy(id, addPlan())
  at('2027-01-12T10:00Z')
  for (const id of ids) assign(id, second)
  transaction(() => {
    db.CardInvoices.change(invoiceOf(unassigned)._id, invoice => void delete invoice.countsOn)
    db.Secrets.remove('complete firstPayments')
  })
  completeOlderData()
  expect(ids.map(id => invoiceOf(id).countsOn)).toEqual(['2027-01-12', undefined])
})

test('adds the day and the invoice to single purchases, and marks refunded ones', async () => {
  const owner = await server.connectAs(ACCOUNTS.professional)
  await owner.call('registerActivityInApp', 'x', 'browser', '1', 'Pacific/Auckland', 0)
  const createdAt = new Date('2026-12-31T12:00Z')
  const bought = { name: 'Reto', price: 30, currency: 'eur', createdAt }
  const refunded = { ...bought, createdAt: new Date('2026-11-30T12:00Z') }
  transaction(() => {
    db.Secrets.remove('complete purchases')
    db.Clients.change(clientId(3), ({ subscriptionData }) => {
      Object.assign(subscriptionData, { stripeCustomer: 'buyer', purchasedAddons: [bought, refunded] })
    })
    const creditNotes = [{ amount: 3000, createdAt, day: '2027-01-01' }]
    const invoice = {
      createdAt: new Date(+refunded.createdAt + 5),
      day: '2026-11-29',
      total: 3000,
      creditNotes,
    }
    db.CardInvoices.insert({ _id: 'refunded', customer: 'buyer', ...invoice } as CardInvoice)
  })
  completeOlderData()
  expect(db.Clients.findOne(clientId(3))!.subscriptionData.purchasedAddons).toEqual([
    { ...bought, day: '2027-01-01' },
    { ...refunded, day: '2026-11-29', invoice: 'refunded', isPaidBack: true },
  ])
})

test('removes goals that only repeat the weight at the sign-up, and keeps real ones', () => {
  const goals = () => [clientId(3), CLIENT].map(id => db.Clients.findOne(id)!.evolution!.metrics![0]!.goal)
  transaction(() => {
    db.Secrets.remove('complete inventedGoals')
    db.Clients.change(clientId(3), ({ evolution }) => {
      const [weight] = evolution!.metrics!
      weight!.goal = weight!.data![0]!.y
    })
  })
  const [, aimedAt] = goals()
  completeOlderData()
  expect(goals()).toEqual([undefined, aimedAt])
  expect(aimedAt).toBeTruthy()
})

test('restores the price of closed sessions, and renews vouchers that were left over from a plan', () => {
  const guest = addGuest()
  const renew = { renewEveryNumber: '1', renewPeriod: 'months' } as const
  const voucher = { name: 'Del plan', sessions: '4', generatedBy: 'SUBPLAN' } as const
  const createdAt = new Date('2099-12-15')
  const closed = (awaitsVoucher?: boolean) =>
    db.LiveSessions.insert({
      title: 'Cerrada',
      owner: PROFESSIONAL,
      duration: 45,
      sessionType: 'face2face',
      date: new Date('2100-05-01'),
      public: false,
      useVoucher: false,
      participants: [clientId(5)],
      participantsLog: [{ clientId: clientId(5), canceled: false, awaitsVoucher }],
    })
  const sessions = transaction(() => {
    for (const name of ['closedSessions', 'lastPacks', 'leftOverPacks']) db.Secrets.remove(`complete ${name}`)
    db.VoucherRenewals.insert({
      _id: 'left',
      clientId: guest,
      team: PROFESSIONAL,
      pack: voucher,
      renew,
      nextDay: '2100-01-15',
      until: '9999-12-31',
    })
    db.Clients.change(guest, draft => {
      const held = { ...voucher, id: 'left', renew, renewalId: 'left', endDay: '2100-01-15', createdAt }
      draft.subscriptionData.sessionVouchers = [held]
    })
    return [closed(true), closed()]
  })
  completeOlderData()
  expect(sessions.map(id => db.LiveSessions.findOne(id)!.useVoucher)).toEqual([true, false])
  expect(db.DueWork.count({ payload: 'left' })).toBe(1)
  expect(db.VoucherRenewals.findOne('left')!.pack).not.toHaveProperty('generatedBy')
  expect(db.VoucherRenewals.findOne('left')!.since).toEqual(createdAt)
})

test('restores the program task of workouts that were completed late', () => {
  const { _id } = db.CalEvents.findOne({ clientId: CLIENT, type: 'workout', completed: true })!
  transaction(() => {
    db.Secrets.remove('complete lateResults')
    db.CalEvents.change(_id, event => (event.formerTask = 'task'))
  })
  completeOlderData()
  const event = db.CalEvents.findOne(_id)!
  expect([event.programTask?.id, event.formerTask]).toEqual(['task', undefined])
})

/**
 * Makes the data look like the data of an early version of the application, which did not charge for plans yet. Also
 * renames a plan.
 */
const makeOld = () =>
  transaction(() => {
    for (const { _id } of db.Secrets.find()) if (_id.startsWith('complete ')) db.Secrets.remove(_id)
    for (const { _id } of [...db.AcademyCourses.find()]) db.AcademyCourses.remove(_id)
    for (const { _id } of [...db.Food.find()]) db.Food.remove(_id)
    db.ItemsToValidate.remove('sampleWaitingFood')
    for (const { _id } of [...db.CardAccounts.find()]) db.CardAccounts.remove(_id)
    for (const { _id } of db.CardInvoices.find()) db.CardInvoices.change(_id, draft => delete draft.payer)
    for (const { _id } of db.DueWork.find({ kind: 'renewSubscription' })) db.DueWork.remove(_id)
    for (const { _id, account, customer, paidUntil, endsThen } of [...db.CardSubscriptions.find()]) {
      db.CardSubscriptions.remove(_id)
      db.CardSubscriptions.insert({ _id, account, customer, paidUntil, endsThen } as never)
    }
    const { plan_name: name } = db.Clients.findOne(CLIENT)!.subscriptionData
    const plan = db.SubscriptionPlans.findOne({ owner: PROFESSIONAL, name: name! })!
    db.SubscriptionPlans.change(plan._id, draft => (draft.name = 'Con otro nombre'))
    return plan
  })

test('completes a data folder from before plans were charged, and only once', async () => {
  const plan = makeOld()
  transaction(() =>
    db.Programs.change('sampleProgramRunning', draft => void Object.assign(draft, { program: [] })),
  )
  completeOlderData()
  const paying = db.Clients.find({ 'subscriptionData.stripeSubscription': { $ne: null } })
  const charged = paying.map(({ subscriptionData }) =>
    db.CardSubscriptions.findOne(subscriptionData.stripeSubscription!),
  )
  expect(charged.length).toBeGreaterThan(30)
  expect(charged.filter(held => !held?.amount)).toEqual([])
  expect(db.CardSubscriptions.count()).toBe(charged.length)
  const { stripeSubscription, plan_name, start_date } = db.Clients.findOne(CLIENT)!.subscriptionData
  // Clients keep paying the same price, even if their plan was renamed.
  expect(db.CardSubscriptions.findOne(stripeSubscription!)).toMatchObject({
    amount: plan.price * 100,
    months: 1,
  })
  expect(start_date!.getTime()).toBeLessThan(Date.now() - 365 * 24 * 3_600_000)
  expect(db.SubscriptionPlans.find({ name: plan_name! })).toMatchObject([{ removed: true }])
  expect([db.AcademyCourses.count(), !!db.Food.findOne({ public: true })]).toEqual([8, true])
  expect(db.Programs.findOne('sampleProgramRunning')!.program).toEqual({ weeks: [] })
  expect(db.CardAccounts.findOne(CARD_ACCOUNT)).toMatchObject({ email: ACCOUNTS.professional })

  const owner = await server.connectAs(ACCOUNTS.professional)
  const first = { stripe_user_id: CARD_ACCOUNT, has_more: false, loadNewer: false, item: false } as const
  const { data } = await owner.call('stripeInvoicesList', first)
  expect(data.map(({ customer_name }) => customer_name)).not.toContain('')

  const changes: Change[] = []
  const forget = afterCommit(made => changes.push(...made))
  completeOlderData()
  forget()
  expect(changes).toEqual([])
})

test('renews the subscriptions that fell due in the meantime', () => {
  makeOld()
  const runs = db.Clients.find().filter(({ subscriptionData }) => willBeCharged(subscriptionData))
  const later = new Date(Date.now() + 40 * 24 * 3_600_000)
  setNow(later)
  completeOlderData()
  runDueWork()
  const behind = runs.filter(
    ({ _id }) => db.Clients.findOne(_id)!.subscriptionData.current_period_end! < later,
  )
  expect([runs.length > 20, behind]).toEqual([true, []])
})

test('adds the ids of their plans to subscriptions, even if the plans were renamed', () => {
  const held = () =>
    db.Clients.find({ 'subscriptionData.status': 'active' }).map(({ subscriptionData }) => {
      const { begun, packsOf } = db.CardSubscriptions.findOne(subscriptionData.stripeSubscription ?? '') ?? {}
      return [subscriptionData.plan_id, begun, packsOf]
    })
  const before = held()
  transaction(() => {
    db.Secrets.remove('complete heldPlans')
    for (const { _id } of db.Clients.find())
      db.Clients.change(_id, ({ subscriptionData }) => void delete subscriptionData.plan_id)
    for (const { _id } of db.CardSubscriptions.find())
      db.CardSubscriptions.change(
        _id,
        draft => void Object.assign(draft, { begun: undefined, packsOf: undefined }),
      )
    for (const { _id } of db.SubscriptionPlans.find())
      db.SubscriptionPlans.change(_id, plan => (plan.name += ' nuevo'))
  })
  expect(held()).not.toEqual(before)
  completeOlderData()
  expect(held()).toEqual(before)
})

test('a plan that ended unpaid continues with its vouchers after a late payment, unless another plan was paid since', async () => {
  setNow(new Date('2027-01-24T10:00:00Z'))
  const voucherOffer = { type: 'sessionsBonus', name: 'Mes', sessions: '4', generatedBy: 'SUBPLAN' } as const
  const renew = { renewEveryNumber: '1', renewPeriod: 'months' } as const
  const automations = [{ type: 'initiatePlan', startDate: 'buyDaySP' } as const, { ...voucherOffer, renew }]
  const [id, other] = [addGuest(), addGuest()]
  for (const each of [id, other]) buy(each, addPlan({ automations }))
  at('2027-01-25T10:00:00Z')
  transaction(() => {
    for (const each of [id, other])
      db.CardSubscriptions.change(dataOf(each).stripeSubscription!, draft => (draft.card = 'failed'))
  })
  for (const day of ['2027-02-24', '2027-03-10']) at(`${day}T12:00:00Z`)
  const owed = (each: string) => db.CardInvoices.find({ customer: dataOf(each).stripeCustomer! })[1]!._id
  buy(other, addPlan())
  transaction(() => {
    db.Secrets.remove('complete unpaidEnds')
    for (const { _id } of db.VoucherRenewals.find({ clientId: id })) db.VoucherRenewals.remove(_id)
    db.CardInvoices.change(owed(other), invoice => (invoice.status = 'open'))
  })
  completeOlderData()
  expect([id, other].map(invoicesOf)).toEqual([
    ['5000 paid', '5000 open'],
    ['5000 paid', '5000 void', '5000 paid'],
  ])
  await fetch(`${server.address}/express/invoices/${owed(id)}`, { method: 'POST' })
  at('2027-04-10T12:00:00Z')
  expect([dataOf(id).status, dataOf(id).sessionVouchers!.length]).toEqual(['active', 3])
})

test('removes other participants from the copies of sessions in calendars', async () => {
  const [ANNA, BEN] = [clientId(5), clientId(6)]
  const names = () =>
    [ANNA, BEN].map(
      id => db.CalEvents.findOne({ 'payload._id': 'full', clientId: id })!.payload!.participants,
    )
  transaction(() => {
    const { _id: _, ...session } = db.LiveSessions.findOne()!
    const full = {
      ...session,
      _id: 'full',
      participants: [ANNA],
      participantsLog: [ANNA, BEN].map(id => ({ clientId: id, canceled: id === BEN })),
    }
    db.LiveSessions.insert(full)
    for (const id of [ANNA, BEN])
      db.CalEvents.insert({
        ...db.CalEvents.findOne({ type: 'liveSession' })!,
        _id: `copy ${id}`,
        clientId: id,
        payload: { _id: 'full', participants: [ANNA, BEN] },
      })
    db.Secrets.remove('complete sessionCopies')
  })
  completeOlderData()
  runDueWork()
  await vi.waitFor(() => expect(names()).toEqual([[ANNA], [BEN]]))
})

test('finds the plan or add-on with which a chat limit came, but none for a limit that the team has set', () => {
  const limited = addPlan({ automations: [{ type: 'limitChat', numLimitChat: '10' }] })
  const addon = 'sampleAddon1'
  const limits = [
    { numLimitChat: 10 },
    { numLimitChat: 0 },
    { numLimitChat: 7 },
    { numLimitChat: 10, fromAddon: true },
    { numLimitChat: 7, fromAddon: true },
  ]
  const ids = limits.map(limit => {
    const id = addGuest()
    buy(id, limited)
    transaction(() => {
      db.Addons.change(addon, draft => (draft.automations = [{ type: 'limitChat', numLimitChat: '0' }]))
      db.Clients.change(id, ({ subscriptionData }) => {
        subscriptionData.purchasedAddons = [{ _id: addon } as PurchasedAddon]
        subscriptionData.configChat = { ...limit, msgPendingSend: 0 }
      })
    })
    return id
  })
  transaction(() => db.Secrets.remove('complete productLimits'))
  completeOlderData()
  expect(ids.map(id => dataOf(id).configChat!.productId)).toEqual([limited, addon, undefined, addon, addon])
})

test('ends the chat limit of a former plan once another plan runs, but keeps the same limit if the team has set it', () => {
  const limited = (numLimitChat: string) => addPlan({ automations: [{ type: 'limitChat', numLimitChat }] })
  const former = limited('30')
  const purchases = [[addPlan()], [limited('10')], [addPlan(), { card: 'failed' }]] as const
  const ids = purchases.map(([present, how]) => {
    const id = addGuest()
    buy(id, present, how)
    transaction(() =>
      db.Clients.change(id, ({ subscriptionData }) => {
        subscriptionData.paidPlans = [former, present]
        subscriptionData.configChat = { numLimitChat: 30, msgPendingSend: 0 }
      }),
    )
    return id
  })
  transaction(() => db.Secrets.remove('complete productLimits'))
  completeOlderData()
  const kept = { numLimitChat: 30, msgPendingSend: 0 }
  expect(ids.map(id => dataOf(id).configChat)).toEqual([undefined, kept, { ...kept, productId: former }])
})

test('finds the plan of a chat limit if the plan was changed to this one, but ended before its first payment', async () => {
  const [id, limited] = [addGuest(), addPlan({ automations: [{ type: 'limitChat', numLimitChat: '10' }] })]
  buy(id, addPlan())
  const owner = await server.connectAs(ACCOUNTS.professional)
  await owner.call('stripeChangeToOtherSub', id, dataOf(id).stripeSubscription!, limited)
  transaction(() => {
    endSubscription(db.Clients.findOne(id)!, 'canceled', now())
    db.Clients.change(id, ({ subscriptionData }) => {
      subscriptionData.configChat = { numLimitChat: 10, msgPendingSend: 0 }
    })
    db.Secrets.remove('complete productLimits')
  })
  completeOlderData()
  expect(dataOf(id).configChat!.productId).toBe(limited)
})

test('marks nutrition plans that were adapted for one client', async () => {
  const { _id, ...plan } = db.NutritionPlans.findOne('sampleNutritionRest')!
  const [plain, renamed, edited] = [6, 7, 8].map(clientId)
  transaction(() => {
    db.Secrets.remove('complete adaptedPlans')
    givePlan(plain!, { ...plan, _id })
    givePlan(renamed!, { ...plan, _id, name: 'Sin lactosa' })
    givePlan(edited!, { ...plan, _id, meals: plan.meals!.slice(1) })
  })
  completeOlderData()
  const owner = await server.connectAs(ACCOUNTS.professional)
  const held = { type: 'nutritionPlan', unassignId: _id, date: new Date(), limit: 100 } as const
  await owner.subscribe('clientsMassiveUnasign', { ...held, selectedTags: [], _selectedIds: [] })
  const listed = owner.documents('Clients').map(client => client._id)
  expect([plain, renamed, edited].map(id => listed.includes(id!))).toEqual([true, false, false])
})

test('adds the names and measures in both languages to foods in older plans', () => {
  const planId = 'sampleNutritionRest'
  const { meals = [] } = db.NutritionPlans.findOne(planId)!
  const asBefore = ({ names: _, options, ...food }: FoodInMeal) => {
    const { default: measures } = options as Record<string, []>
    return { ...food, options: { default: measures! } }
  }
  const older = meals.map(meal => ({
    ...meal,
    option: meal.option.map(option => ({ ...option, foodInTheMeal: option.foodInTheMeal.map(asBefore) })),
  }))
  transaction(() => {
    db.Secrets.remove('complete foodNames')
    db.NutritionPlans.change(planId, plan => (plan.meals = older))
  })
  completeOlderData()
  expect(db.NutritionPlans.findOne(planId)!.meals).toEqual(meals)
  const [bread] = mealsIn('en', meals)[0]!.option[0]!.foodInTheMeal
  expect([bread!.name, bread!.measure!.name]).toEqual(['Wholemeal rye bread', 'Slice'])
})

test('continues an interrupted assignment of clients that an earlier version had stored', () => {
  const [one, other] = COLLABORATORS as [string, string]
  const ids = [clientId(0), clientId(1)] as const
  const notes = [
    ['assignClients', ids[0]],
    ['handOverClients', ids[1]],
  ] as const
  transaction(() => {
    for (const id of ids) db.Clients.change(id, client => (client.subscriptionData.collaboratorId = [one]))
    for (const [kind, id] of notes)
      schedule({ kind, at: new Date(0), payload: { key: 'x', noteId: 'x', shared: other, items: [id] } })
  })
  runDueWork()
  expect(ids.map(id => dataOf(id).collaboratorId)).toEqual([[one, other], [other]])
})

test('removes the location from stored photos, even if the file of another photo is missing', async () => {
  const photo = (text: string) => Buffer.from(`\xFF\xD8\xFF${text}`, 'latin1')
  // The location as the short video in a photo contains it.
  const location = '\xA9xyz\0\x12\x15\xC7+40.4201-003.7034'
  const [missing, stored] = await Promise.all(
    [1, 2].map(async () => {
      const { _id } = await storeFile('Documents', 'photo.jpg', photo(''), {})
      return contentOf(_id, 'original')
    }),
  )
  writeFileSync(stored!, photo(location))
  rmSync(missing!)
  transaction(() => db.Secrets.remove('complete photoLocations'))
  completeOlderData()
  setNow(new Date(Date.now() + 3_600_000))
  runDueWork()
  expect(readFileSync(stored!)).toEqual(photo(' '.repeat(location.length)))
  expect(db.DueWork.count({ kind: 'clearLocation' })).toBe(0)
})
