/**
 * The rules of billing. The test plays random histories of what client, trainer and bank do over several months, and
 * checks all rules after each event and each day. If a rule is broken, the test prints the shortest history that breaks
 * it. Add this history to `FIXED` when the fault is fixed.
 *
 * To play more histories, or others: `HISTORIES=5000 SEED=7 npx vitest run billingRules`
 */
import fc from 'fast-check'
import { afterAll, expect, test } from 'vitest'
import * as plan from '@/both/clientSubscription'
import type { Automation } from '@/both/contract/automations'
import { Refused, type Refusal } from '@/both/messages'
import { CLIENT, PROFESSIONAL } from '../../demo/core'
import { db, transaction } from '../../store/store'
import { startTeamServer, type TestClient } from '../../testing'
import { addCoupon, addPlan, at, buy, dataOf } from '../../testingPlans'
import { now, setNow } from '../../time/clock'
import { invoicePageUrl } from '../payments'

const server = await startTeamServer()
const { owner, client } = server
afterAll(server.stop)
afterAll(() => setNow(null))

const VOUCHER: Automation = {
  ...({ type: 'sessionsBonus', name: 'Mes', sessions: '4', generatedBy: 'SUBPLAN' } as const),
  renew: { renewEveryNumber: '1', renewPeriod: 'months' },
}
const monthly = addPlan({ automations: [{ type: 'initiatePlan', startDate: 'buyDaySP' }, VOUCHER] })
/** The only plan whose service the trainer has to start. */
const quarterly = addPlan({ price: 120, frecuency: '3', automations: [VOUCHER] })
const withTrial = addPlan({ price: 70, firstMonthExtra: 90, trialPeriod: 7, automations: [VOUCHER] })
const COUPON = 'DOSMESES'

/** A little longer than a day, so that no payment is due at the very moment of a check. */
const DAY = 24 * 3_600_000 + 70_000
const later = (days: number) => new Date(+now() + days * DAY)

const data = () => dataOf(CLIENT)
const ofClient = () => ({ customer: data().stripeCustomer ?? '' })
const invoices = () => db.CardInvoices.find(ofClient(), { sort: { createdAt: 1, number: 1 } })
const planOf = (planId = '') => db.SubscriptionPlans.findOne(planId)!
const monthsOf = (planId?: string) => Number(planOf(planId).frecuency)
const isOpen = ({ status }: { status: string }) => status === 'open'

/** What has happened in the present history so far. */
const newStory = () => ({
  /** The subscriptions that should be renewed: nobody has canceled them since the client has chosen them. */
  wanted: new Set<string | undefined>(),
  /**
   * The plan for which client or trainer have chosen the next payment: by buying or renewing it, or by changing to
   * longer periods. `planArchiving` resets it, because the page says that payments go on.
   */
  chosen: undefined as string | undefined,
  /** Whether the trainer has ended a plan at once. */
  isCutShort: false,
  /** For each subscription: the months that were paid, the days of the plan, and the days that are still unpaid. */
  uses: {} as Record<string, { months: number; days: number; unpaidDays: number }>,
  log: [] as string[],
})
let story = newStory()
const useOf = (subscription = '') => (story.uses[subscription] ??= { months: 0, days: 0, unpaidDays: 0 })

/** The client's data and invoices before and after an event or a day. */
interface Step {
  before: ReturnType<typeof data>
  after: ReturnType<typeof data>
  /** The invoices that were paid, by card or in cash. */
  paid: ReturnType<typeof invoices>
  /** Only for a day: the amounts in cents that were announced for this day, and that the bank has charged. */
  day?: { announced: number[]; charged: number[] }
}

/** Each function returns whether its rule holds. */
const RULES: Record<string, (step: Step) => boolean> = {
  'The bank charges what was announced, when it was announced': ({ day }) =>
    String(day?.announced) === String(day?.charged),
  'Nobody is charged after the plan was canceled': ({ day, after }) =>
    story.wanted.has(after.stripeSubscription) || !day?.charged.length,
  'Nobody pays for time that is already paid': ({ before, paid }) =>
    paid.every(({ createdAt }) => !plan.paidUntil(before, createdAt)),
  'A client whose plan runs owes nothing': ({ after }) =>
    !['active', 'trialing', 'activeGuest'].includes(after.status!) || !invoices().some(isOpen),
  'Time changes the status only at the end that the document names': ({ day, before, after }) =>
    !day || before.status === after.status || before.current_period_end! <= now(),
  'Paid time is never cut short, unless the trainer ends the plan at once': ({ before, after }) =>
    after.status === 'activeGuest' ||
    !plan.paidUntil(before, now()) ||
    plan.endOfPaidPeriod(after)! >= plan.endOfPaidPeriod(before)!,
  'Each paid month lasts a month': ({ after }) => {
    const { months, days } = useOf(after.stripeSubscription)
    // Several months in a row have more than 28 days each.
    const fewest = Math.max(28 * months - 1, 30.4 * months - 7)
    return days <= 31 * months + 1 && (days >= fewest || !plan.hasEnded(after))
  },
  'Clients who pay have access': ({ paid, after }) => !paid.length || !after.archived,
  'Time archives clients on the planned day, and not before': ({ day, before, after }) =>
    !day || before.archived || !!after.archived === before.archivedAt! <= now(),
  'No archiving that was planned before a choice cuts short the next payment': ({ day, paid, after }) => {
    const { archivedAt } = after
    // Only the bank makes payments that nobody has chosen.
    const isChosen = !day || paid.some(invoice => invoice.plan === story.chosen)
    const isCutShort =
      archivedAt && plan.endsPeriodEarly(archivedAt, plan.endOfPaidPeriod(after) ?? later(999))
    return !paid.length || !isChosen || !isCutShort
  },
  'Each paid month brings one voucher': ({ after }) => {
    const months = Object.values(story.uses).reduce((sum, use) => sum + use.months, 0)
    const { length } = after.sessionVouchers ?? []
    const isRefunded = invoices().some(({ creditNotes }) => creditNotes.length)
    const isComplete = plan.hasEnded(after) && !story.isCutShort && !isRefunded
    return isComplete ? length === months : length <= months
  },
  'Each payment is the price of its plan, with or without the discount': () =>
    invoices().every(({ plan: planId, total }) => {
      const { price, firstMonthExtra = price } = planOf(planId)
      return [price, firstMonthExtra].some(each => [100, 90].some(part => Number(each) * part === total))
    }),
  'A coupon for two months is used once, for all payments in these months': () => {
    const monthsSince: Record<string, number> = {}
    const isRight = invoices().every(({ subscription = '', plan: planId, total }) => {
      // Only payments with the discount are no multiple of ten euros.
      const isDiscounted = total % 1000 > 0
      const months = monthsSince[subscription]
      if (isDiscounted || months) monthsSince[subscription] = (months ?? 0) + monthsOf(planId)
      return !months || isDiscounted === months < 2
    })
    return isRight && db.CardCoupons.findOne({ code: COUPON })!.times_redeemed <= 1
  },
  'No work of the server fails': () => !db.DueWork.count({ failures: { $gt: 0 } }),
}

/** Call it after the choice, because the client may have a new subscription then. */
const choose = (chosen = story.chosen) => {
  story.wanted.add(data().stripeSubscription)
  story.chosen = chosen
}
const purchase = (planId: string, how?: Parameters<typeof buy>[2]) => () => {
  buy(CLIENT, planId, how)
  choose(planId)
}
const change = (user: TestClient, planId: string) => async () => {
  const { cents } = await user.call('returnNextPayment', CLIENT, planId)
  const isRenewal = data().cancel_at_period_end || plan.hasNeverPaid(data())
  await user.call('stripeChangeToOtherSub', CLIENT, null, planId, cents)
  choose(isRenewal || planId === quarterly ? planId : undefined)
}
const keep = (user: TestClient) => async () => {
  if (!data().cancel_at_period_end) return
  const { cents } = await user.call('returnNextPayment', CLIENT, null)
  await user.call('stripeReactivateSubscription', data().stripeSubscription!, null, cents)
  choose(data().plan_id)
}
const cancel = (user: TestClient) => async () => {
  await user.call('stripeCancelSubscription', data().stripeSubscription!, null, 'Nora')
  story.wanted.delete(data().stripeSubscription)
}
const pay = (which: 0 | -1) => async () => {
  const invoice = invoices().filter(isOpen).at(which)
  if (invoice) await fetch(`${server.address}${invoicePageUrl(invoice._id)}`, { method: 'POST' })
}
const setCard = (card: 'succeeded' | 'failed') => () =>
  transaction(() => {
    for (const { _id } of db.CardSubscriptions.find(ofClient()))
      db.CardSubscriptions.change(_id, draft => (draft.card = card))
  })
const planArchiving = (days: number) => async () => {
  await owner.call('updateClientAccount', { _id: CLIENT, archivedAt: later(days) }, false)
  story.chosen = undefined
}

/** Everything that can happen. The server refuses what is not possible at the time. */
const EVENTS = {
  time: {
    'a day passes': () => pass(1),
    'a week passes': () => pass(7),
    'the period ends': () => pass((+(data().current_period_end ?? now()) - +now()) / DAY),
  },
  bank: { 'bank refuses the card': setCard('failed'), 'bank accepts the card': setCard('succeeded') },
  purchases: {
    'client buys the monthly plan': purchase(monthly),
    'client buys the monthly plan with a coupon': purchase(monthly, { coupon: COUPON }),
    'client buys the monthly plan with a bad card': purchase(monthly, { card: 'failed' }),
    'client buys the quarterly plan': purchase(quarterly),
    'client buys the plan with a trial': purchase(withTrial),
  },
  client: {
    'client changes to the monthly plan': change(client, monthly),
    'client changes to the quarterly plan': change(client, quarterly),
    'client changes to the plan with a trial': change(client, withTrial),
    'client pays the oldest invoice': pay(0),
    'client pays the newest invoice': pay(-1),
    'client cancels': cancel(client),
    'client keeps the plan': keep(client),
  },
  trainer: {
    'trainer starts the service': () => owner.call('stripeInitiateService', CLIENT, null),
    'trainer plans the start of the service': () =>
      owner.call('insertStartPlanSchedule', { clientInfo: { _id: CLIENT }, newStartDate: later(10) }),
    'trainer changes to the monthly plan': change(owner, monthly),
    'trainer changes to the quarterly plan': change(owner, quarterly),
    'trainer cancels': cancel(owner),
    'trainer keeps the plan': keep(owner),
    'trainer gives a coupon': () =>
      owner.call('stripeUpdateCouponSubscription', data().stripeSubscription!, COUPON, null),
    'trainer voids the invoice': () => owner.call('voidOpenInvoices', CLIENT, !plan.hasEnded(data())),
    'trainer refunds the last payment': () => {
      const last = invoices().findLast(({ status }) => status === 'paid')
      return last && owner.call('createCreditNote', { invoiceId: last._id, amount: last.total })
    },
    'trainer plans to archive in 20 days': planArchiving(20),
    'trainer plans to archive in 50 days': planArchiving(50),
    'trainer plans no archiving': () => owner.call('removeArchiveClient', { clientId: CLIENT }),
    'trainer archives': () => {
      const seen = [{ collection: 'Clients', _id: CLIENT, facts: {} }] as const
      return owner.callSeeing(seen, 'archiveClient', { clientId: CLIENT })
    },
    'trainer takes the client back': () => owner.call('reactivateClient', CLIENT),
    'trainer makes the client a guest': async () => {
      await owner.call('stripeChangeToGuest', CLIENT, null)
      story.wanted.clear()
      story.isCutShort = true
    },
  },
}
const ALL_EVENTS: Record<string, () => unknown> = Object.assign({}, ...Object.values(EVENTS))

/** Plays an event or a day, and then checks the rules. `announced` is only given for a day. */
async function step(name: string, act: () => unknown, announced?: number[]) {
  const [before, known] = [data(), new Map(invoices().map(({ _id, status }) => [_id, status]))]
  await act()
  const [after, all] = [data(), invoices()]
  const isPaidInCash = before.status === 'past_due' && after.status === 'active'
  const paid = all
    .filter(({ _id }) => (known.get(_id) ?? 'open') === 'open')
    .filter(({ status }) => status === 'paid' || (status === 'void' && isPaidInCash))
  for (const { subscription, plan: planId } of paid) {
    const use = useOf(subscription)
    use.months += monthsOf(planId)
    Object.assign(use, { days: use.days + use.unpaidDays, unpaidDays: 0 })
  }
  // Archiving cancels the plan. Only a client who owes a payment can still pay it, and the plan then goes on.
  if (after.archived && !before.archived && plan.willRenew(before))
    story.wanted.delete(after.stripeSubscription)
  const bills = all.map(({ total, status }) => `${total} ${status}`)
  const line = `${name}: ${[after.status, ...(after.archived ? ['archived'] : []), ...bills].join(', ')}`
  if (!story.log.at(-1)?.endsWith(line)) story.log.push(`${now().toISOString().slice(0, 10)} ${line}`)
  const charged = all.filter(({ _id }) => !known.has(_id)).map(({ total }) => total)
  const facts = { before, after, paid, ...(announced && { day: { announced, charged } }) }
  const broken = Object.keys(RULES).filter(rule => !RULES[rule]!(facts))
  expect(broken, story.log.join('\n')).toEqual([])
  if (paid.some(invoice => invoice.plan === story.chosen)) story.chosen = undefined
}

async function pass(days: number) {
  for (let day = 0; day < days; day++) {
    const { status, planActive, stripeSubscription } = data()
    if (status === 'active' && planActive) useOf(stripeSubscription).days++
    if (status === 'past_due') useOf(stripeSubscription).unpaidDays++
    const isCharged = (plan.nextChargeAt(data(), now()) ?? later(9)) <= later(1)
    const announced = isCharged ? [(await client.call('returnNextPayment', CLIENT, null)).cents] : []
    await step('time passes', () => at(later(1).toISOString()), announced)
  }
}

async function play(history: string) {
  story = newStory()
  setNow(new Date('2027-01-31T10:00:00Z'))
  transaction(() => {
    // Without the due work of the sample data, time passes faster.
    for (const table of [db.DueWork, db.Outbox, db.CardCoupons] as const)
      for (const { _id } of table.find()) table.remove(_id)
    db.Clients.change(CLIENT, draft => {
      draft.subscriptionData = { professionalId: PROFESSIONAL, status: 'activeGuest', plan_name: 'Invitado' }
    })
  })
  const twoMonths = { duration: 'repeating', duration_in_months: 2 }
  addCoupon(COUPON, { ...twoMonths, percent_off: 10, max_redemptions: 1 })
  for (const event of `${history}, trainer starts the service, trainer cancels, the period ends`.split(', '))
    try {
      if (event in EVENTS.time) await ALL_EVENTS[event]!()
      else await step(event, ALL_EVENTS[event]!)
    } catch (error) {
      const refusal = error instanceof Refused ? error : (error as { refusal?: Refusal }).refusal
      if (!refusal || refusal.code === 'failed') throw error
    }
}

/** Histories that have broken a rule before. */
const FIXED = [
  'client buys the monthly plan with a coupon, a day passes, client changes to the plan with a trial, ' +
    'the period ends, the period ends',
  'client buys the monthly plan, trainer plans to archive in 50 days, client changes to the quarterly plan, ' +
    'a day passes, the period ends',
  'client buys the monthly plan, bank refuses the card, a day passes, the period ends, ' +
    'trainer plans to archive in 50 days, client changes to the quarterly plan, client pays the newest invoice, ' +
    'the period ends',
  'client buys the monthly plan with a bad card, trainer plans to archive in 20 days, ' +
    'client changes to the plan with a trial, bank accepts the card, the period ends',
  'client buys the monthly plan with a bad card, client pays the oldest invoice, trainer cancels, ' +
    'trainer plans to archive in 50 days, client keeps the plan, trainer starts the service, the period ends',
]

test('keeps the rules of billing in random histories', async () => {
  const oneOf = (events: object) => fc.constantFrom(...Object.keys(events))
  const anyEvent = fc.oneof(...Object.values(EVENTS).map(oneOf))
  const history = fc
    .tuple(oneOf(EVENTS.purchases), fc.array(anyEvent, { maxLength: 30, size: 'max' }))
    .map(([first, others]) => [first, ...others].join(', '))
  const { HISTORIES = 200, SEED = 1 } = process.env
  const examples = FIXED.map((each): [string] => [each])
  const runs = { numRuns: Number(HISTORIES), seed: Number(SEED), examples }
  await fc.assert(fc.asyncProperty(history, play), runs)
}, 3_600_000)
