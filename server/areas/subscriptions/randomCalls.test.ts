import { afterAll, expect, test } from 'vitest'
import type { Automation } from '@/both/contract/automations'
import { chargesOf, termsOf } from '@/both/planCharges'
import { planForClient } from '@/both/subscribeRules'
import { createRandom } from '@/both/testing'
import { now, setNow } from '../../time/clock'
import { db } from '../../store/store'
import { startTeamServer } from '../../testing'
import {
  addClientIn,
  addCoupon,
  addGuest,
  addPlan,
  at,
  breakCard,
  buy,
  dataOf,
  moveTrainerTo,
} from '../../testingPlans'

const server = await startTeamServer()
const { owner } = server
afterAll(server.stop)
afterAll(() => setNow(null))

const VOUCHER_OFFER: Automation = {
  ...({ type: 'sessionsBonus', name: 'Mes', sessions: '4', generatedBy: 'SUBPLAN' } as const),
  renew: { renewEveryNumber: '1', renewPeriod: 'months' },
}
const PLANS = [
  {},
  { price: 100, firstMonthExtra: 130 },
  { price: 240, frecuency: '3' },
  { price: 70, trialPeriod: 7 },
].map(terms => addPlan({ ...terms, automations: [VOUCHER_OFFER] }))
addCoupon('MESES', { percent_off: 10, duration: 'repeating', duration_in_months: 3 })

const planOf = (id: string) => db.SubscriptionPlans.findOne(id)!
const invoicesOf = (clientId: string, status = ['paid', 'open', 'void']) => {
  const { stripeCustomer: customer = '' } = dataOf(clientId)
  return db.CardInvoices.find({ customer, status: { $in: status } }, { sort: { createdAt: 1, number: 1 } })
}

/**
 * The calls that client and trainer can make for a subscription. The server refuses a call that is not possible at the
 * time.
 */
const callsFor = (id: string, roll: (limit: number) => number, coupon = 'MESES') => {
  const subscriptionId = () => dataOf(id).stripeSubscription!
  const randomPlan = () => PLANS[roll(PLANS.length)]!
  return {
    buy: () => buy(id, randomPlan(), { ...(!roll(4) && { card: 'failed' }), ...(roll(2) && { coupon }) }),
    change: () => owner.call('stripeChangeToOtherSub', id, null, randomPlan()),
    begin: () => owner.call('stripeInitiateService', id, null),
    renew: () => owner.call('stripeReactivateSubscription', subscriptionId(), null),
    breakCard: () => breakCard(id),
    async pay() {
      for (const { _id } of invoicesOf(id, ['open']))
        await fetch(`${server.address}/express/invoices/${_id}`, { method: 'POST' })
    },
    cancel: () => owner.call('stripeCancelSubscription', subscriptionId(), null, 'Cliente'),
  }
}

/** Returns the next payment as the page shows it after a change of the plan. */
async function announcedTo(id: string) {
  const { plan_id, stripeSubscription } = dataOf(id)
  const discount = await owner.call('returnCurrentCoupon', stripeSubscription!, null)
  const terms = termsOf(planForClient(planOf(plan_id!), dataOf(id)))
  return { cents: chargesOf(terms, discount?.coupon)[0]!.cents, place: invoicesOf(id).length }
}

const pass = (days: number) => at(new Date(+now() + days * 24 * 3_600_000).toISOString())

const ZONES = ['Europe/Madrid', 'America/Mexico_City', 'Pacific/Auckland', 'Atlantic/Canary']

test.each(Array.from({ length: 60 }, (_, seed) => seed))(
  'gives one voucher per paid month and charges the announced price after random calls: seed %i',
  async seed => {
    const roll = createRandom(seed)
    setNow(new Date('2027-01-31T10:00:00Z'))
    moveTrainerTo(ZONES[roll(4)]!)
    const id = addClientIn(ZONES[roll(4)]!)
    const calls = callsFor(id, roll)
    const log: string[] = []
    const tryCall = async (name: keyof typeof calls) => {
      try {
        await calls[name]()
      } catch {
        return false
      }
      log.push(`${now().toISOString().slice(0, 10)} ${name}`)
      return true
    }
    await tryCall('buy')
    const names = Object.keys(calls) as (keyof typeof calls)[]
    for (let step = 0; step < 12; step++) {
      pass(1 + roll(25))
      const name = names[roll(names.length)]!
      const isChanged = (await tryCall(name)) && name === 'change' && dataOf(id).status !== 'incomplete'
      if (!isChanged) continue
      const { cents, place } = await announcedTo(id)
      pass(100)
      expect(invoicesOf(id)[place]?.total ?? cents, log.join('\n')).toBe(cents)
    }
    for (const name of ['begin', 'pay', 'cancel'] as const) await tryCall(name)
    for (let month = 0; month < 6; month++) pass(30)
    const months = invoicesOf(id, ['paid']).map(({ plan }) => Number(planOf(plan!).frecuency))
    const due = months.reduce((sum, each) => sum + each, 0)
    expect(dataOf(id).sessionVouchers ?? [], log.join('\n')).toHaveLength(due)
  },
)

test.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'never lets clients use a coupon more often than its limit allows, after random calls: seed %i',
  async seed => {
    const roll = createRandom(seed)
    const code = `POCOS${seed}`
    const most = 1 + roll(2)
    addCoupon(code, { percent_off: 50, max_redemptions: most })
    setNow(new Date('2027-01-31T10:00:00Z'))
    const ids = Array.from({ length: 4 }, addGuest)
    const all = ids.map(id => {
      const give = () =>
        owner.call('stripeUpdateCouponSubscription', dataOf(id).stripeSubscription!, code, null)
      const { begin, ...calls } = callsFor(id, roll, code)
      return Object.entries({ ...calls, give, giveAgain: give, leave: calls.cancel, begin })
    })
    for (const id of ids) {
      buy(id, PLANS[0]!)
      await owner.call('stripeInitiateService', id, null)
    }
    const log: string[] = []
    for (let step = 0; step < 70; step++) {
      const client = roll(4)
      const [name, call] = all[client]![roll(10)]!
      try {
        await call()
        log.push(`${now().toISOString().slice(0, 10)} ${client} ${name}`)
      } catch {
        // The server has refused this call, because it is not possible at the time.
      }
      if (step > 60 || !roll(10)) pass(1 + roll(12))
      const { times_redeemed } = db.CardCoupons.findOne({ code })!
      const held = db.CardInvoices.count({ coupon: code, status: 'open' })
      expect(times_redeemed + held, log.join('\n')).toBeLessThanOrEqual(most)
    }
  },
)
