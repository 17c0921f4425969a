import { afterAll, beforeEach, expect, test } from 'vitest'
import { db } from '../../store/store'
import { codeOf, startTeamServer } from '../../testing'
import { addCoupon, addGuest, addPlan, at, buy, dataOf, invoicesOf } from '../../testingPlans'
import { setNow } from '../../time/clock'

const server = await startTeamServer()
const { owner } = server
afterAll(server.stop)
beforeEach(() => setNow(new Date('2027-01-24T10:00:00Z')))
afterAll(() => setNow(null))

const BEGINS = { type: 'initiatePlan', startDate: 'buyDaySP' } as const
const cancel = (id: string) =>
  owner.call('stripeCancelSubscription', dataOf(id).stripeSubscription!, null, 'Nora')
const usesOf = (code: string) => db.CardCoupons.findOne({ code })!.times_redeemed
const tryToBuyWith = (coupon: string) => {
  try {
    return buy(addGuest(), addPlan(), { coupon })
  } catch {
    return 'refused'
  }
}

/**
 * Adds a client with a coupon for a single use. The coupon applies to the next payment, and is only counted as used
 * then.
 */
const addGifted = async (code: string) => {
  addCoupon(code, { percent_off: 50, max_redemptions: 1 })
  const id = addGuest()
  buy(id, addPlan({ automations: [BEGINS] }))
  at('2027-01-24T10:00:01Z')
  await owner.call('stripeUpdateCouponSubscription', dataOf(id).stripeSubscription!, code, null)
  return id
}

test.each([
  { way: 'renews a canceled plan', isUsed: true, plan: undefined, next: 5000 },
  { way: 'renews a canceled plan', isUsed: false, plan: undefined, next: 2500 },
  { way: 'changes a canceled plan', isUsed: true, plan: 80, next: 8000 },
  { way: 'changes a canceled plan', isUsed: false, plan: 80, next: 4000 },
])(
  'checks the coupon again when a client $way (used up by another client: $isUsed)',
  async ({ isUsed, plan, next }) => {
    const code = `UNO${plan}${isUsed}`
    const id = await addGifted(code)
    expect(tryToBuyWith(code)).toBe('refused')
    await cancel(id)
    if (isUsed) expect(tryToBuyWith(code)).toBe('active')
    const { stripeSubscription: held } = dataOf(id)
    const planId = plan ? addPlan({ price: plan }) : undefined
    const goOn = (shown: number) =>
      planId
        ? owner.call('stripeChangeToOtherSub', id, null, planId, shown)
        : owner.call('stripeReactivateSubscription', held!, null, shown)
    const { cents, lostCoupon } = await owner.call('returnNextPayment', id, planId)
    expect([cents, lostCoupon]).toEqual([next, isUsed ? code : undefined])
    expect(await codeOf(goOn(next - 1))).toBe('dearer')
    expect(dataOf(id).cancel_at_period_end).toBe(true)
    await goOn(next)
    expect(tryToBuyWith(code)).toBe('refused')
    at('2027-02-24T12:00:00Z')
    expect([invoicesOf(id), usesOf(code)]).toEqual([['5000 paid', `${next} paid`], 1])
  },
)

test('keeps a coupon that a payment or trial has already used when the client renews the plan', async () => {
  for (const [code, trialPeriod] of [
    ['PAGADO', false],
    ['PROBADO', 7],
  ] as const) {
    addCoupon(code, { percent_off: 50, duration: 'forever', max_redemptions: 1 })
    const id = addGuest()
    buy(id, addPlan({ trialPeriod, automations: [BEGINS] }), { coupon: code })
    await cancel(id)
    expect([usesOf(code), tryToBuyWith(code)]).toEqual([1, 'refused'])
    await owner.call('stripeReactivateSubscription', dataOf(id).stripeSubscription!, null)
    expect(await owner.call('returnNextPayment', id, null)).toMatchObject({ cents: 2500 })
  }
})

test.each([
  { case: 'changed at once', day: '2027-01-24T12:00:00Z', isUsed: false, currency: 'eur', pays: 4000 },
  {
    case: 'changed after the invoice has expired',
    day: '2027-01-26T12:00:00Z',
    isUsed: false,
    currency: 'eur',
    pays: 4000,
  },
  {
    case: 'changed after another client has used the coupon',
    day: '2027-01-26T12:00:00Z',
    isUsed: true,
    currency: 'eur',
    pays: 8000,
  },
  {
    case: 'changed to a plan in another currency',
    day: '2027-01-24T12:00:00Z',
    isUsed: false,
    currency: 'usd',
    pays: 8000,
  },
])(
  'keeps the coupon of a refused first payment after a change of plan if it can still be used: $case',
  async ({ day, isUsed, currency, pays }) => {
    const code = `OTRO${day}${isUsed}${currency}`
    addCoupon(code, { amount_off: 4000, currency: 'eur', max_redemptions: 1 })
    const id = addGuest()
    buy(id, addPlan(), { card: 'failed', coupon: code })
    at(day)
    if (isUsed) expect(tryToBuyWith(code)).toBe('active')
    const plan = addPlan({ price: 80, currency })
    const { cents, lostCoupon } = await owner.call('returnNextPayment', id, plan)
    expect([cents, lostCoupon]).toEqual([pays, pays === 8000 ? code : undefined])
    await owner.call('stripeChangeToOtherSub', id, null, plan, cents)
    expect(invoicesOf(id)).toEqual(['1000 void', `${pays} open`])
    expect([usesOf(code), tryToBuyWith(code)]).toEqual([
      Number(isUsed),
      currency === 'usd' ? 'active' : 'refused',
    ])
  },
)

test('gives the content of a new plan with its trial if the first payment of the former plan was refused', async () => {
  const id = addGuest()
  buy(id, addPlan(), { card: 'failed' })
  const services = ['nutrition']
  const plan = addPlan({ trialPeriod: 7, automations: [{ type: 'clientServices', services }] })
  expect(await owner.call('returnNextPayment', id, plan)).toMatchObject({ isAtOnce: true })
  await owner.call('stripeChangeToOtherSub', id, null, plan)
  expect(db.Clients.findOne(id)!.personalData.services).toEqual(services)
})
