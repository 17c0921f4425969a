import { afterAll, expect, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import type { CardResult } from '@/both/contract/cards'
import type { Addon } from '@/both/contract/products'
import { randomId } from '@/both/ids'
import { ACCOUNTS, CARD_ACCOUNT, CLIENT, PROFESSIONAL } from '../../demo/core'
import { mailsNewestFirst } from '../../mails/outbox'
import type { CardInvoice } from '../../store/serverTables'
import { db, transaction } from '../../store/store'
import { answersOf, cardOf, codeOf, startTeamServer, confirmFromMail } from '../../testing'
import { now, setNow } from '../../time/clock'
import { giveNutrition } from '../nutrition'

const server = await startTeamServer()
const { owner, client, visitor, stranger } = server
afterAll(server.stop)

const addPlan = (fields: object = {}) =>
  transaction(() => {
    const { _id: _, ...plan } = db.SubscriptionPlans.findOne('samplePlan4')!
    return db.SubscriptionPlans.insert({ ...plan, price: 50, ...fields })
  })
const addAddon = (fields: object = {}) =>
  transaction(() => {
    const { _id: _, ...addon } = db.Addons.findOne('sampleAddon1') as Addon
    return db.Addons.insert({ ...addon, ...fields })
  })
const addCoupon = (code: string, terms: object) =>
  transaction(() => {
    const { _id: _, percent_off: __, ...coupon } = db.CardCoupons.findOne({ code: 'BIENVENIDA' })!
    return db.CardCoupons.insert({ ...coupon, code, times_redeemed: 0, ...terms })
  })
const clientWith = (email: string) => db.Clients.findOne({ 'personalData.email': email })
const invoicesOf = (email: string) =>
  db.CardInvoices.find({ customer: clientWith(email)!.subscriptionData.stripeCustomer })

test('creates a client when a visitor buys a plan, and charges only once after a double click', async () => {
  const answers = answersOf('eva.buys@example.com')
  const card = await cardOf(visitor)
  const uses = () => db.CardCoupons.findOne({ code: 'BIENVENIDA' })!.times_redeemed
  const before = uses()
  const buy = () =>
    visitor.call('createSubscriptionIntent', { _id: addPlan() }, PROFESSIONAL, answers, card, 'BIENVENIDA')
  expect(await Promise.all([buy(), buy()])).toEqual(['active', 'active'])
  expect(clientWith(answers.email)!.subscriptionData).toMatchObject({ status: 'active', plan_price: 50 })
  expect(invoicesOf(answers.email)).toMatchObject([{ total: 4000, status: 'paid' }])
  expect(uses()).toBe(before + 1)
  const subjects = () => db.Outbox.find({ to: answers.email }).map(({ subject }) => subject)
  const wayIn = 'Confirma tu correo para Moreno Coaching'
  expect(subjects(), 'an unconfirmed address gets no other mails').toEqual([wayIn])
  // Most mails wait for a day only, but the buyer needs the invoice.
  setNow(new Date(now().getTime() + 2 * 24 * 3_600_000))
  await confirmFromMail(visitor, answers.email, answers.password)
  setNow(null)
  expect(subjects()).toEqual([wayIn, expect.stringMatching(/^Factura MC-\d+ de Moreno Coaching$/)])
  await server.connectAs(answers.email)
})

test('mails an invoice only once, although the team corrects the email of the buyer later', async () => {
  const { password: _, ...answers } = answersOf('no.password@example.com')
  const right = 'no.password.right@example.com'
  const openLink = (to: string) => {
    const html = db.Outbox.find({ to }).map(mail => mail.html)
    return visitor.call('passwordResetAccount', /nueva-contrasena\/([\w-]+)/.exec(html.join())![1]!)
  }
  const plan = { _id: addPlan() }
  await visitor.call('createSubscriptionIntent', plan, PROFESSIONAL, answers, await cardOf(visitor))
  await openLink(answers.email)
  await owner.call('updateClientAccount', { _id: clientWith(answers.email)!._id, email: right }, false)
  await openLink(right)
  const invoices = mailsNewestFirst().filter(
    ({ to, subject }) => [answers.email, right].includes(to) && subject.startsWith('Factura'),
  )
  expect(invoices).toMatchObject([{ to: answers.email }])
})

test('mails an invoice and then its refund to the right email, although the buyer has typed a wrong one', async () => {
  const { password: _, ...answers } = answersOf('typo@example.con')
  const right = 'typo@example.com'
  const plan = { _id: addPlan() }
  await visitor.call('createSubscriptionIntent', plan, PROFESSIONAL, answers, await cardOf(visitor))
  const [{ _id: invoiceId }] = invoicesOf(answers.email) as [CardInvoice]
  for (const amount of [1000, 500]) await owner.call('createCreditNote', { invoiceId, amount })
  await owner.call('updateClientAccount', { _id: clientWith(answers.email)!._id, email: right }, false)
  const mails = () => db.Outbox.find({ to: right })
  const [, code] = /nueva-contrasena\/([\w-]+)/.exec(mails()[0]!.html)!
  await visitor.call('passwordResetAccount', code!)
  expect(mails().map(({ subject }) => subject)).toEqual([
    expect.any(String),
    expect.stringMatching(/^Factura/),
    'Moreno Coaching te devuelve 15,00 €',
  ])
  expect(db.Outbox.count({ to: answers.email }), 'only the link').toBe(1)
})

test.each([
  ['paid since', /^Factura/],
  ['still open', /^No hemos podido cobrar la factura/],
])('mails the state of a refused invoice when the buyer confirms the email: %s', async (state, subject) => {
  const answers = answersOf(`${state.replace(' ', '.')}@example.com`)
  const card = await cardOf(visitor, 'staysUnpaid')
  await visitor.call('createSubscriptionIntent', { _id: addPlan() }, PROFESSIONAL, answers, card)
  const { url } = (await visitor.call('openInvoiceOfPurchase', PROFESSIONAL, card))!
  if (state === 'paid since') await fetch(`${server.address}${url}`, { method: 'POST' })
  await confirmFromMail(visitor, answers.email, answers.password)
  const [, ...mails] = db.Outbox.find({ to: answers.email })
  expect(mails).toMatchObject([{ subject: expect.stringMatching(subject) }])
})

test('lets forty people sign up and pay from one network, each with a mistake at every step', async () => {
  const plan = { _id: addPlan() }
  const join = async (email: string) => {
    for (const typed of [ACCOUNTS.client, email]) {
      const asked = { email: typed, professionalId: PROFESSIONAL }
      await visitor.call('checkEmailNotExist', asked)
      await visitor.call('checkVacancies', PROFESSIONAL)
      await visitor.call('inviteAgain', asked)
    }
    await codeOf(visitor.call('checkStripePromoCode', 'AMIGO', CARD_ACCOUNT))
    await visitor.call('checkStripePromoCode', 'AMIGOS', CARD_ACCOUNT)
    const buy = async (card: CardResult) =>
      visitor.call('createSubscriptionIntent', plan, PROFESSIONAL, answersOf(email), card, 'AMIGOS')
    await buy(await cardOf(visitor))
    await confirmFromMail(visitor, email, 'own password')
  }
  const codes = Array.from({ length: 40 }, (_, n) => codeOf(join(`member${n}@example.com`)))
  expect(new Set(await Promise.all(codes))).toEqual(new Set(['done']))
}, 90_000)

test('treats trainers who buy by their own link as visitors', async () => {
  const { email } = answersOf('laura.tries@example.com')
  const [plan, card] = [{ _id: addPlan() }, await cardOf(server.owner)]
  const buy = server.owner.call('createSubscriptionIntent', plan, PROFESSIONAL, answersOf(email), card)
  expect(await buy).toBe('active')
  expect(clientWith(email)!.subscriptionData.plan_id).toBe(plan._id)
})

test('shows the open invoice of an unpaid plan only to its buyer', async () => {
  const answers = answersOf('otto.owes@example.com')
  const card = await cardOf(visitor, 'staysUnpaid')
  const plan = { _id: addPlan() }
  expect(await visitor.call('createSubscriptionIntent', plan, PROFESSIONAL, answers, card)).toBe('incomplete')
  const [invoice] = invoicesOf(answers.email)
  const open = await visitor.call('openInvoiceOfPurchase', PROFESSIONAL, card)
  const { name } = db.SubscriptionPlans.findOne(plan._id)!
  expect(open).toEqual({ url: expect.stringContaining(invoice!._id), name, total: 5000, currency: 'eur' })
  const unused = await cardOf(visitor)
  expect(await visitor.call('openInvoiceOfPurchase', PROFESSIONAL, unused)).toBeUndefined()
  const again = await server.connectAs(answers.email)
  expect(await again.call('openInvoiceOfPurchase', PROFESSIONAL)).toEqual(open)
  expect(await codeOf(again.call('createSubscriptionIntent', plan, PROFESSIONAL, null, unused))).toBe(
    'holdsPlan',
  )
})

test('gives a client the voucher of an add-on, and informs the trainer', async () => {
  const held = () => db.Clients.findOne(CLIENT)!.subscriptionData
  const before = held()
  const addon = { _id: 'sampleAddon4' }
  const buy = async (card: 'succeeds' | 'staysUnpaid') =>
    client.call('createInvoiceAddonIntent', addon, PROFESSIONAL, await cardOf(client, card), {
      id: 'BIENVENIDA',
    })
  const now = { unreadPurchases: false, archived: true }
  transaction(() => db.Clients.change(CLIENT, draft => void Object.assign(draft.subscriptionData, now)))
  expect(await buy('staysUnpaid')).toBe('void')
  expect(held()).toMatchObject({ purchasedAddons: before.purchasedAddons, unreadPurchases: false })

  expect(await buy('succeeds')).toBe('paid')
  const { purchasedAddons, sessionVouchers, unreadPurchases } = held()
  expect([unreadPurchases, held().archived]).toEqual([true, undefined])
  expect(mailsNewestFirst().map(({ to, subject }) => [to, subject])).toContainEqual([
    ACCOUNTS.professional,
    expect.stringMatching(/ha comprado «Bono de 10 sesiones»$/),
  ])
  expect(purchasedAddons![0]).toMatchObject({
    price: 380,
    newPrice: 304,
    coupon: { id: 'BIENVENIDA' },
    day: db.CardInvoices.find({ customer: held().stripeCustomer! }).at(-1)!.day,
  })
  await client.subscribe('productsOfVouchers')
  expect(client.documents('Addons')).toEqual([{ _id: addon._id, name: 'Bono de 10 sesiones' }])
  expect(sessionVouchers![0]).toMatchObject({ name: 'Diez sesiones', sessions: '10', generatedBy: 'ONETIME' })
  expect(sessionVouchers).toHaveLength(before.sessionVouchers!.length + 1)
})

test('keeps a planned archiving when the client buys a product', async () => {
  const archivedAt = new Date('2100-01-01')
  transaction(() => db.Clients.change(CLIENT, draft => void (draft.subscriptionData.archivedAt = archivedAt)))
  await client.call('createInvoiceAddonIntent', { _id: 'sampleAddon1' }, PROFESSIONAL, await cardOf(client))
  expect(db.Clients.findOne(CLIENT)!.subscriptionData.archivedAt).toEqual(archivedAt)
})

const limitChat = (numLimitChat: string): Automation => ({ type: 'limitChat', numLimitChat })

test('takes no messages away from a client with a plan who buys an add-on with fewer', async () => {
  const addon = { _id: addAddon({ automations: [limitChat('5')] }) }
  const limits = { numLimitChat: 20, msgPendingSend: 3 }
  transaction(() => db.Clients.change(CLIENT, draft => (draft.subscriptionData.configChat = limits)))
  await client.call('createInvoiceAddonIntent', addon, PROFESSIONAL, await cardOf(client))
  const { configChat } = db.Clients.findOne(CLIENT)!.subscriptionData
  expect(configChat).toEqual({ numLimitChat: 20, msgPendingSend: 5 })
})

test('takes no messages away from a client without a plan who buys another add-on with fewer', async () => {
  const answers = answersOf('two.addons@example.com')
  const [more, fewer] = ['100', '5'].map(limit => ({ _id: addAddon({ automations: [limitChat(limit)] }) }))
  const card = await cardOf(visitor)
  await visitor.call('createInvoiceAddonIntent', more!, PROFESSIONAL, card, null, null, answers)
  const buyer = await server.connectAs(answers.email)
  await buyer.call('createInvoiceAddonIntent', fewer!, PROFESSIONAL, await cardOf(buyer))
  expect(clientWith(answers.email)!.subscriptionData.configChat).toMatchObject({ numLimitChat: 100 })
})

// The limit of the team is 60 messages.
test.each<[string, addon: string, byTeam: [number, number] | undefined, number | undefined, ofPlan?: string]>(
  [
    ['ends the limit of an add-on', '5', undefined, undefined],
    ['ends it also if the team has given the client more messages for one month', '5', [5, 8], undefined],
    ['keeps a limit that the team has set for the client', '5', [0, 0], 0],
    ['keeps the limit of an add-on that allows more than the team', '100', undefined, 100],
    ['with a limit replaces that of an add-on', '90', undefined, 20, '20'],
  ],
)('a new plan %s', async (_, addonLimit, byTeam, left, ofPlan) => {
  const answers = answersOf(`limit.${addonLimit}.${byTeam?.join('.')}@example.com`)
  const addon = { _id: addAddon({ automations: [limitChat(addonLimit)] }) }
  const card = await cardOf(visitor)
  await visitor.call('createInvoiceAddonIntent', addon, PROFESSIONAL, card, null, null, answers)
  const { _id } = clientWith(answers.email)!
  const limitOf = () => db.Clients.findOne(_id)!.subscriptionData.configChat?.numLimitChat
  expect(limitOf()).toBe(Number(addonLimit))
  const buyer = await server.connectAs(answers.email)
  await buyer.call('addMessage', { _content: 'Hola', _to: PROFESSIONAL, _target: 'clients' })
  if (byTeam) await owner.call('updateConfigChatClient', _id, ...byTeam)
  const plan = { _id: addPlan(ofPlan ? { automations: [limitChat(ofPlan)] } : {}) }
  await buyer.call('createSubscriptionIntent', plan, PROFESSIONAL, answers, await cardOf(buyer))
  expect(limitOf()).toBe(left)
})

test('shows a nutrition plan to a client who buys it again, in the newest version of the library', async () => {
  const menu = transaction(() => {
    const { _id: _, ...plan } = db.NutritionPlans.findOne('sampleNutrition')!
    return db.NutritionPlans.insert(plan)
  })
  const automation: Automation = { id: 'menu', type: 'groupNutrition', groupId: [menu] }
  const addon = addAddon({ automations: [automation] })
  const areShown = () => {
    const copies = db.Clients.findOne(CLIENT)!.nutrition!.plan!
    return copies
      .filter(({ _id, libraryPlanId = _id }) => libraryPlanId === menu)
      .map(copy => copy.userVisibility !== false)
  }
  const hide = () => owner.call('updateNutPlanVisibility', CLIENT, menu, false)
  const buy = async () => {
    await client.call('createInvoiceAddonIntent', { _id: addon }, PROFESSIONAL, await cardOf(client))
    return areShown()
  }
  expect(await buy()).toEqual([true])
  await hide()
  expect(await buy(), 'the trainer had hidden it').toEqual([true])
  transaction(() => db.NutritionPlans.change(menu, plan => (plan.updatedAt = new Date())))
  expect(await buy()).toEqual([true, true])
  await hide()
  transaction(() => giveNutrition(CLIENT, [menu], 'subscription'))
  expect(areShown(), 'the outdated version stays hidden').toEqual([false, true])
})

test('marks the product whose whole price was refunded', async () => {
  for (const _ of ['first', 'second'])
    await client.call('createInvoiceAddonIntent', { _id: 'sampleAddon1' }, PROFESSIONAL, await cardOf(client))
  const lastTwo = () => db.Clients.findOne(CLIENT)!.subscriptionData.purchasedAddons!.slice(0, 2)
  const marks = () => lastTwo().map(({ isPaidBack }) => !!isPaidBack)
  const { _id: invoiceId, total } = db.CardInvoices.findOne(lastTwo()[1]!.invoice!)!
  await owner.call('createCreditNote', { invoiceId, amount: total - 1 })
  expect(marks()).toEqual([false, false])
  await owner.call('createCreditNote', { invoiceId, amount: 1 })
  expect(marks()).toEqual([false, true])
})

test('tells a page that has lost the response whether something was bought', async () => {
  const buy = (card: CardResult) =>
    client.call('createInvoiceAddonIntent', { _id: 'sampleAddon1' }, PROFESSIONAL, card)
  const [used, unused] = [await cardOf(client), await cardOf(client)]
  await buy(used)
  expect(await client.call('settlePurchase', used)).toBe('paid')
  expect(await client.call('settlePurchase', unused)).toBeUndefined()
  expect(await codeOf(buy(unused))).toBe('paymentEnded')
})

test('sells an add-on for free if the coupon is worth more, even if the card would be refused', async () => {
  addCoupon('TODO', { amount_off: 99_900, currency: 'eur' })
  const card = await cardOf(client, 'staysUnpaid')
  await client.call('createInvoiceAddonIntent', { _id: 'sampleAddon1' }, PROFESSIONAL, card, { id: 'TODO' })
  expect(db.Clients.findOne(CLIENT)!.subscriptionData.purchasedAddons![0]).toMatchObject({ newPrice: 0 })
})

test.each<[then: string, terms: object, code: string]>([
  ['lowers less', { percent_off: 5 }, 'dearer'],
  ['lowers fewer payments', { percent_off: 50, duration: 'once' }, 'dearer'],
  ['lowers more', { percent_off: 60, duration: 'forever' }, 'done'],
])(
  'charges no more than the page has shown, after the coupon was replaced by one that %s',
  async (_, terms, code) => {
    const coupon = addCoupon('NUEVO', { percent_off: 50, duration: 'forever' })
    const answers = answersOf(`${randomId().toLowerCase()}@example.com`)
    // Buys a plan for 100 €. `shown` is the price that the page has shown, in cents.
    const plan = { _id: addPlan({ price: 100 }) }
    const buy = async (shown: number[]) =>
      codeOf(
        visitor.call(
          'createSubscriptionIntent',
          plan,
          PROFESSIONAL,
          answers,
          await cardOf(visitor),
          'NUEVO',
          shown,
        ),
      )
    transaction(() => db.CardCoupons.change(coupon, draft => void Object.assign(draft, terms)))
    expect(await buy([5000])).toBe(code)
    expect(!!clientWith(answers.email)).toBe(code === 'done')
    const addon = [
      { _id: 'sampleAddon1' },
      PROFESSIONAL,
      await cardOf(client),
      { id: 'NUEVO' },
      '0.01',
    ] as const
    expect(await codeOf(client.call('createInvoiceAddonIntent', ...addon))).toBe('dearer')
    transaction(() => db.CardCoupons.remove(coupon))
  },
)

test.each([
  { trialPeriod: 7, code: 'done' },
  { trialPeriod: false, code: 'dearer' },
] as const)(
  'refuses a payment at once if the page has shown a trial: trial is now $trialPeriod',
  async fields => {
    const [plan, card] = [{ _id: addPlan(fields) }, await cardOf(visitor)]
    const answers = answersOf(`${randomId().toLowerCase()}@example.com`)
    const shown = [0, 5000]
    const buy = visitor.call('createSubscriptionIntent', plan, PROFESSIONAL, answers, card, null, shown)
    expect(await codeOf(buy)).toBe(fields.code)
  },
)

test('refuses removed products, clients of other trainers, and coupons that do not apply', async () => {
  addCoupon('DOLLARS', { amount_off: 100, currency: 'usd' })
  addCoupon('MONTHS', { percent_off: 10, duration: 'repeating', duration_in_months: 3 })
  const gone = addAddon({ removed: true })
  const buyAddon = async (who: typeof client, _id: string, id?: string) =>
    codeOf(
      who.call(
        'createInvoiceAddonIntent',
        { _id },
        PROFESSIONAL,
        await cardOf(who),
        id ? { id } : null,
        null,
      ),
    )
  expect(await buyAddon(client, gone)).toBe('notFound')
  expect(await buyAddon(client, 'sampleAddon1', 'DOLLARS')).toBe('couponCurrency')
  expect(await buyAddon(client, 'sampleAddon1', 'MONTHS')).toBe('couponForPlans')
  expect(await buyAddon(client, 'sampleAddon1', 'OTOÑO20')).toBe('couponEnded')
  expect(await buyAddon(stranger, 'sampleAddon1')).toBe('notYourTrainer')
  expect(await buyAddon(visitor, 'sampleAddon1')).toBe('signUpFirst')
  const removedPlan = { _id: addPlan({ removed: true }) }
  const answers = answersOf('nobody.yet@example.com')
  const card = await cardOf(visitor)
  expect(
    await codeOf(visitor.call('createSubscriptionIntent', removedPlan, PROFESSIONAL, answers, card)),
  ).toBe('planGone')
  expect(clientWith(answers.email)).toBeUndefined()
  expect(await codeOf(cardOf(visitor, 'isRefused'))).toBe('cardRefused')
  expect(await codeOf(visitor.call('checkStripePromoCode', 'FAMILIA', CARD_ACCOUNT))).toBe('couponEnded')
})

test('shows clients the products that they can buy, with the vouchers but without the other automations', async () => {
  const { userId } = db.Clients.findOne(CLIENT)!
  const voucherOffer = {
    type: 'sessionsBonus',
    name: 'Verano',
    sessions: '4',
    expirationDate: '2020-09-01',
  } as const
  const ended = addAddon({ name: 'Bono de verano', visibleAllClients: true, automations: [voucherOffer] })
  const buy = client.call('createInvoiceAddonIntent', { _id: ended }, PROFESSIONAL, await cardOf(client))
  expect(await codeOf(buy)).toBe('packEnded')
  const endedPlan = addPlan({ automations: [voucherOffer], visibleAllClients: false })
  const personalData = { name: 'Iris', surname: 'Roca', email: 'iris.offered@example.com' }
  const record = { personalData, subscriptionData: { offeredPlans: [{ plan: endedPlan }] }, evolution: {} }
  for (const offer of [
    server.owner.call('offerPrivateAddonToClient', CLIENT, ended),
    server.owner.call('sendPlanToActiveGuest', CLIENT, endedPlan),
    server.owner.call('createClient', record, PROFESSIONAL, personalData.email, 'clientInvitation'),
  ])
    expect(await codeOf(offer)).toBe('packEnded')
  await visitor.subscribe('addonById', ended)
  expect(visitor.documents('Addons'), 'visitors cannot buy it').toEqual([])
  const mine = await server.connectAs(ACCOUNTS.client)
  await mine.subscribe('allActivePlansForClient', userId!, 2)
  const plans = mine.documents('SubscriptionPlans')
  expect(plans).toHaveLength(2)
  expect(plans.map(({ name }) => name)).not.toContain('Runners')
  expect(JSON.stringify(plans)).not.toContain('Mañana te escribo')
  await mine.subscribe('allActiveAddonsForClientStatic', 20)
  const names = mine.documents('Addons').map(({ name }) => name)
  expect(names).toContain('Plan para las vacaciones')
  expect(names).not.toContain('Menú semanal para toda la familia')
  expect(names).not.toContain('Bono de verano')
})
