import { afterAll, beforeEach, expect, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import { ACCOUNTS } from '../../demo/core'
import { sessionTypeId } from '../../demo/sessionTypes'
import { mailsNewestFirst } from '../../mails/outbox'
import { db, transaction } from '../../store/store'
import { startTeamServer } from '../../testing'
import { dateInText } from '../../texts'
import {
  addClientIn,
  addCoupon,
  addPlan,
  at,
  breakCard,
  buy,
  dataOf,
  invoicesOf,
  moveTrainerTo,
} from '../../testingPlans'
import { now, setNow } from '../../time/clock'
import { runAutomations } from '../clients'
import { openInvoiceUrl } from '.'

const server = await startTeamServer()
const { owner } = server
afterAll(server.stop)
beforeEach(() => setNow(new Date('2027-01-24T10:00:00Z')))
afterAll(() => setNow(null))

const HOUR = 3_600_000
const DAY = 24 * HOUR
const pass = (days: number) => at(new Date(+now() + days * DAY).toISOString())

const BEGINS = { type: 'initiatePlan', startDate: 'buyDaySP' } as const
const ONCE: Automation = { type: 'sessionsBonus', name: 'Bienvenida', sessions: '1' }
const SERVICES: Automation = { type: 'clientServices', services: ['nutrition'] }
const limitChat = (numLimitChat: string): Automation => ({ type: 'limitChat', numLimitChat })
const voucherOffer = (renewPeriod: 'weeks' | 'months' = 'months', every = '1'): Automation => ({
  ...({ type: 'sessionsBonus', name: 'Sesiones', sessions: '4', generatedBy: 'SUBPLAN' } as const),
  renew: { renewEveryNumber: every, renewPeriod },
})

const urlFor = (id: string) => `${server.address}${openInvoiceUrl(db.Clients.findOne(id)!)}`
const read = async (url: string) => (await fetch(url)).text()
const pay = (url: string) => fetch(url, { method: 'POST' })
const countVouchers = (id: string) => (dataOf(id).sessionVouchers ?? []).length

/** Returns the local time, such as "2027-01-31 10:00:00". */
const shownIn = (timeZone: string, moment: number) => new Date(moment).toLocaleString('sv', { timeZone })

/** Finds the end of a day by checking the local date every half hour. */
const endOfDay = (day: string, timeZone: string) => {
  const dayAt = (at: number) => shownIn(timeZone, at).slice(0, 10)
  let moment = Date.parse(day) - DAY
  while (dayAt(moment) <= day) moment += HOUR / 2
  return moment
}
/** Returns the same local time some months later, or on the last day of a shorter month. */
const monthsLater = (moment: Date, months: number, timeZone: string) => {
  const [day, time] = shownIn(timeZone, +moment).split(' ') as [string, string]
  const [year, month, date] = day.split('-').map(Number) as [number, number, number]
  const last = new Date(Date.UTC(year, month - 1 + months + 1, 0)).getUTCDate()
  const wanted = new Date(Date.UTC(year, month - 1 + months, Math.min(date, last)))
  const text = `${wanted.toISOString().slice(0, 10)} ${time}`
  let found = Date.parse(`${text.replace(' ', 'T')}Z`) - 15 * HOUR
  while (shownIn(timeZone, found) < text) found += HOUR / 2
  return found
}

test.each([
  { trainer: 'Europe/Madrid', payer: 'Europe/Madrid', start: '2027-01-24T10:00:00Z', months: 1, delay: 47 },
  {
    trainer: 'Europe/Madrid',
    payer: 'America/Mexico_City',
    start: '2027-01-31T23:30:00Z',
    months: 1,
    delay: 3,
  },
  {
    trainer: 'America/Mexico_City',
    payer: 'Pacific/Auckland',
    start: '2027-03-31T04:00:00Z',
    months: 3,
    delay: 130,
  },
  { trainer: 'Atlantic/Canary', payer: 'Asia/Tokyo', start: '2027-08-30T22:30:00Z', months: 12, delay: 20 },
  {
    trainer: 'Europe/London',
    payer: 'America/Los_Angeles',
    start: '2027-09-30T15:00:00Z',
    months: 3,
    delay: 75,
  },
])(
  'continues a plan of $months months that is paid $delay days late for the days that were left: $trainer, $payer',
  async ({ trainer, payer, start, months, delay }) => {
    setNow(new Date(start))
    moveTrainerTo(trainer)
    const [id, leaving] = [addClientIn(payer), addClientIn(payer)]
    const plan = addPlan({ frecuency: String(months), automations: [BEGINS, ONCE, voucherOffer()] })
    for (const each of [id, leaving]) {
      buy(each, plan)
      breakCard(each)
    }
    pass(0.001)
    const refused = monthsLater(new Date(start), months, trainer)
    at(new Date(refused + HOUR).toISOString())
    const askedOn = shownIn(payer, refused + HOUR).slice(0, 10)
    const lastDay = new Date(Date.parse(askedOn) + 7 * DAY).toISOString().slice(0, 10)
    const ends = endOfDay(lastDay, payer)
    const named = `hasta el ${dateInText(lastDay).es}`
    const told = mailsNewestFirst().filter(({ text }) => text.includes(named))
    expect(told.map(({ to }) => to).toSorted()).toEqual(
      [
        `${id}@example.com`,
        `${leaving}@example.com`,
        ACCOUNTS.professional,
        ACCOUNTS.professional,
      ].toSorted(),
    )
    await owner.call('stripeCancelSubscription', dataOf(leaving).stripeSubscription!, null, 'Nora')
    expect(mailsNewestFirst()[0]!.text).toContain(`Termina el ${dateInText(lastDay).es}`)
    at(new Date(ends - HOUR).toISOString())
    expect([dataOf(id).status, countVouchers(id)]).toEqual(['past_due', 1 + months])
    at(new Date(ends).toISOString())
    expect([dataOf(id).status, dataOf(leaving).status]).toEqual(['canceled', 'canceled'])

    pass(delay)
    const left = monthsLater(new Date(start), 2 * months, trainer) - ends
    const announced = await Promise.all([id, leaving].map(each => read(urlFor(each))))
    for (const each of [id, leaving]) await pay(urlFor(each))
    const until = dataOf(id).current_period_end!
    expect(+until - +now()).toBeGreaterThanOrEqual(left - HOUR)
    expect(+until - +now()).toBeLessThan(left + DAY + HOUR)
    expect(dataOf(leaving).status).toBe('active')
    const day = dateInText(until, payer).es
    expect(announced[0]).toContain(`hasta el ${day} y después se renueva por 50,00`)
    expect(announced[1]).toContain(`hasta el ${day} y no se renueva`)
    const news = mailsNewestFirst().find(({ subject }) => subject.endsWith('ha pagado lo que debía'))
    expect(news).toMatchObject({
      to: ACCOUNTS.professional,
      text: expect.stringContaining('Después no se renueva'),
    })

    at(new Date(+until - HOUR).toISOString())
    expect([id, leaving].map(countVouchers)).toEqual([1 + 2 * months, 1 + 2 * months])
    pass(1)
    expect([id, leaving].map(each => [dataOf(each).status, invoicesOf(each).length])).toEqual([
      ['active', 3],
      ['canceled', 2],
    ])
    // Later payments use the card that has paid the debt, and each pays a whole period.
    at(new Date(monthsLater(until, months, trainer) - HOUR).toISOString())
    expect([countVouchers(id), invoicesOf(id).length]).toEqual([1 + 3 * months, 3])
    pass(1)
    expect([countVouchers(id), invoicesOf(id).length]).toEqual([2 + 3 * months, 4])
    expect(countVouchers(leaving)).toBe(1 + 2 * months)
  },
)

/** Adds a client whose second monthly payment failed, and whose plan was canceled seven days later. */
const addDebtor = (automations: Automation[] = []) => {
  const id = addClientIn('Europe/Madrid')
  buy(id, addPlan({ name: 'Antiguo', automations: [BEGINS, ...automations] }))
  breakCard(id)
  for (const days of [1, 31, 10]) pass(days)
  expect(dataOf(id).status).toBe('canceled')
  return id
}
const servicesOf = (id: string) => db.Clients.findOne(id)!.personalData.services

test.each<[what: string, action: (id: string) => unknown, says: string]>([
  ['buying a plan', id => buy(id, addPlan()), 'está anulada'],
  ['starting a trial', id => buy(id, addPlan({ trialPeriod: 7 })), 'está anulada'],
  ['becoming a guest', id => owner.call('stripeChangeToGuest', id, null), 'está anulada'],
  ['buying a plan with a refused card', id => buy(id, addPlan(), { card: 'failed' }), 'Pagar 50,00'],
])('updates the page of an unpaid invoice after %s', async (_, action, says) => {
  const id = addDebtor()
  const url = urlFor(id)
  await action(id)
  const text = await read(url)
  expect(text).toContain(says)
  expect(text.includes('/upgrade-shop'), 'link to other plans').toBe(says === 'está anulada')
  const { status } = dataOf(id)
  await pay(url)
  if (says === 'está anulada') expect([dataOf(id).status, await read(url)]).toEqual([status, text])
})

test('voids the open invoice of a new plan when an old debt is paid first, and the other way round', async () => {
  const [old, renewed] = [0, 0].map(() => addDebtor([SERVICES, voucherOffer()]))
  const debts = [old!, renewed!].map(urlFor)
  const firsts = [old!, renewed!].map(id => {
    buy(id, addPlan({ name: 'Nuevo', price: 70 }), { card: 'failed' })
    return urlFor(id)
  })
  expect(await read(debts[0]!)).toContain('La factura pendiente de «Nuevo» queda anulada')
  expect(await read(firsts[1]!)).toContain('La factura pendiente de «Antiguo» queda anulada')
  await pay(debts[0]!)
  await pay(firsts[1]!)
  expect([dataOf(old!), dataOf(renewed!)]).toMatchObject([
    { status: 'active', plan_name: 'Antiguo', plan_price: 50, planActive: true },
    { status: 'active', plan_name: 'Nuevo', plan_price: 70, planActive: false },
  ])
  expect([old!, renewed!].map(invoicesOf)).toEqual([
    ['5000 paid', '5000 paid', '7000 void'],
    ['5000 paid', '5000 void', '7000 paid'],
  ])
  for (const url of [...debts, ...firsts]) await pay(url)
  pass(30)
  expect([old!, renewed!].map(id => [invoicesOf(id).length, countVouchers(id)])).toEqual([
    [4, 3],
    [3, 1],
  ])
})

test('keeps an unpaid invoice after a change of plan, and gives the former plan when it is paid', async () => {
  const id = addClientIn('Europe/Madrid')
  buy(id, addPlan({ name: 'Antiguo', automations: [BEGINS, voucherOffer()] }))
  breakCard(id)
  pass(1)
  pass(31)
  const other = addPlan({ name: 'Otro', price: 80, automations: [SERVICES] })
  await owner.call('stripeChangeToOtherSub', id, null, other)
  pass(40)
  expect(await read(urlFor(id))).toMatch(/«Antiguo» sigue hasta el .* se renueva con «Otro» por 80,00/)
  await pay(urlFor(id))
  expect([dataOf(id).status, countVouchers(id), servicesOf(id)]).toEqual(['active', 2, undefined])
  pass(30)
  expect([invoicesOf(id), servicesOf(id)]).toEqual([['5000 paid', '5000 paid', '8000 paid'], ['nutrition']])
})

test.each([
  ['without a limit', [], '0', undefined],
  ['with a limit', [limitChat('20')], '0', 20],
  ['with more messages than the team', [limitChat('200')], '100', 200],
  ['with fewer messages', [limitChat('20')], '30', 30],
])(
  'gives the client the higher chat limit if a plan %s is paid after an add-on',
  async (_, automations, ofAddon, left) => {
    const id = addDebtor(automations)
    transaction(() =>
      runAutomations(id, [limitChat(ofAddon)], { bought: 'addon', productId: 'sampleAddon1' }),
    )
    expect(dataOf(id).configChat).toMatchObject({ msgPendingSend: Number(ofAddon) })
    await pay(urlFor(id))
    expect([dataOf(id).status, dataOf(id).configChat?.numLimitChat]).toEqual(['active', left])
  },
)

test('counts later payments from the day of a late one, if the unpaid period was already over', async () => {
  const id = addClientIn('Europe/Madrid')
  buy(id, addPlan({ automations: [BEGINS] }))
  pass(1)
  breakCard(id)
  // The server was stopped for two months.
  at('2027-03-31T10:00:00Z')
  await pay(urlFor(id))
  at('2027-04-30T12:00:00Z')
  expect(dataOf(id).current_period_end!.toISOString()).toContain('2027-05-31')
})

test('cancels a planned archiving that would cut short the period that is paid late', async () => {
  const id = addDebtor()
  const archivedAt = new Date(+now() + 5 * DAY)
  await owner.call('updateClientAccount', { _id: id, archivedAt }, false)
  await pay(urlFor(id))
  pass(6)
  expect([dataOf(id).status, dataOf(id).archived]).toEqual(['active', undefined])
})

const addSession = (id: string, inDays: number) => {
  const date = new Date(+now() + inDays * DAY)
  return owner.call('createMeeting', {
    _tagsSelected: 'public',
    _dateForCalEvent: date,
    _dateTime: date,
    _liveSessionPayload: {
      ...({ title: 'Fuerza', duration: 60, sessionType: 'face2face', useVoucher: true } as const),
      participants: [id],
      categorySession: { _id: sessionTypeId(0) },
    },
  })
}

test.each([
  [8, 10],
  [8, 30],
  [35, 50],
])(
  'pays for a session that was held since the first payment was due, if it is refused on day %i and made on day %i',
  async (refused, paid) => {
    const id = addClientIn('Europe/Madrid')
    buy(id, addPlan({ trialPeriod: 7, automations: [BEGINS, voucherOffer()] }), { card: 'failed' })
    await addSession(id, 9)
    pass(refused)
    pass(paid - refused)
    await pay(urlFor(id))
    expect(dataOf(id).sessionVouchers).toMatchObject([{ consumedSessions: 1 }])
  },
)

test('does not pay for past sessions with a voucher for another type when their type is replaced by this type', async () => {
  const [old, next] = [{ _id: sessionTypeId(0) }, { _id: sessionTypeId(1), name: 'Yoga' }]
  const id = addClientIn('Europe/Madrid')
  buy(id, addPlan({ automations: [BEGINS, { ...ONCE, categorySession: [next] }] }))
  pass(2)
  await addSession(id, -1)
  await owner.call('updateFutureSessionTypes', { _oldSessionType: old, _newSessionType: { _id: next._id } })
  expect(dataOf(id).sessionVouchers).toMatchObject([{ consumedSessions: 0 }])
})

test('keeps a canceled session in the voucher of a plan that was paid in time, even if an older session is unpaid', async () => {
  const id = addClientIn('Europe/Madrid')
  buy(id, addPlan({ automations: [BEGINS, ONCE] }))
  const canceled = await addSession(id, 9)
  await addSession(id, 2)
  pass(3)
  await owner.call('deleteMeeting', canceled)
  expect(dataOf(id).sessionVouchers).toMatchObject([{ consumedSessions: 0 }])
})

test.each([
  { automations: [ONCE, voucherOffer()], vouchers: 3, brings: 'Al pagarla se añaden las sesiones' },
  { automations: [ONCE], vouchers: 1, brings: '</p>' },
  { automations: [ONCE], vouchers: 1, brings: '</p>', isReturn: true },
])('promises and gives only the vouchers of an old unpaid period: $vouchers in total', async offer => {
  const id = addDebtor(offer.automations)
  transaction(() => {
    const { _id, plan, paidUntil } = db.CardSubscriptions.findOne(dataOf(id).stripeSubscription!)!
    if (offer.isReturn) {
      // The client has had another plan since the more expensive first month of this one.
      db.SubscriptionPlans.change(plan, draft => (draft.firstMonthExtra = 90))
      db.CardSubscriptions.change(_id, draft => delete draft.packsOf)
    }
    db.Clients.change(id, ({ subscriptionData }) => (subscriptionData.ended_at = paidUntil))
  })
  expect(await read(urlFor(id))).toMatch(new RegExp(`«Antiguo» no continúa. ?${offer.brings}`))
  await pay(urlFor(id))
  pass(60)
  expect([dataOf(id).status, countVouchers(id), invoicesOf(id).length]).toEqual([
    'canceled',
    offer.vouchers,
    2,
  ])
})

test('applies a coupon to the right number of payments, and renews vouchers regularly, also if a client always pays late', async () => {
  addCoupon('CUATRO', { percent_off: 10, duration: 'repeating', duration_in_months: 4 })
  const plan = addPlan({ automations: [BEGINS, voucherOffer('weeks', '4')] })
  const [punctual, late] = [addClientIn('Europe/Madrid'), addClientIn('Europe/Madrid')]
  for (const id of [punctual, late]) buy(id, plan, { coupon: 'CUATRO' })
  pass(1)
  for (let day = 0; day < 300; day++) {
    if (!db.CardInvoices.findOne({ customer: dataOf(late).stripeCustomer!, status: 'open' })) breakCard(late)
    else if (dataOf(late).status === 'canceled') await pay(urlFor(late))
    pass(1)
  }
  const paid = (id: string) => invoicesOf(id).filter(invoice => invoice.endsWith('paid'))
  expect(paid(late).slice(0, 6)).toEqual(paid(punctual).slice(0, 6))
  expect(Math.abs(countVouchers(late) - countVouchers(punctual))).toBeLessThanOrEqual(1)
})
