import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { storedNumber } from '@/both/storedNumber'
import { discountOf, setPeriodEnd } from '../areas/subscriptions/billing'
import { createCardSubscription, endOfNextPeriod, takeCardPayment } from '../areas/payments'
import { accountOf, priceOf, planFieldsOfClient, zoneOfTeam } from '../areas/subscriptions/startSubscription'
import { now } from '../time/clock'
import type { CardDiscount } from '../store/serverTables'
import { db } from '../store/store'
import { daysFromNow, PROFESSIONAL } from './core'

const UNPAID = ['past_due', 'issue', 'incomplete']
const RENEWED = ['active', 'trialing', ...UNPAID]

const MONTH = 30 * 24 * 3_600_000

/** Creates the subscription that a client's data describes: running, unpaid or ended. */
function subscribe(client: Client, plan: Plan, discount?: CardDiscount) {
  const { _id, createdAt, subscriptionData } = client
  const { stripeCustomer: customer, status, current_period_end, cancel_at_period_end } = subscriptionData
  const paidUntil = current_period_end ?? daysFromNow(30)
  const common = { ...priceOf(plan), account: accountOf(client)!, customer: customer!, next: undefined }
  const isUnpaid = UNPAID.includes(status!)
  const card = isUnpaid ? 'failed' : 'succeeded'
  const startedFields = status !== 'incomplete' && { begun: plan._id, packsOf: plan._id }
  const zone = zoneOfTeam(client)
  const stripeSubscription = createCardSubscription({
    ...common,
    ...startedFields,
    card,
    paidUntil,
    zone,
    ...(discount && { discount: { ...discount, isCounted: true } }),
  })
  const [first] = db.CardInvoices.find({ customer: customer! }, { sort: { createdAt: 1 }, limit: 1 })
  const start_date = first?.createdAt ?? createdAt
  const formerPlans = {
    ...(first && { paidPlans: [plan._id] }),
    ...(plan.trialPeriod && { triedPlans: [plan._id] }),
  }
  const purchase = { ...planFieldsOfClient(plan), ...formerPlans, stripeSubscription, start_date }
  db.Clients.change(_id, draft => void Object.assign(draft.subscriptionData, purchase))
  if (isUnpaid) {
    const description = status === 'incomplete' ? 'Subscription creation' : 'Subscription update'
    const { account, amount, currency } = common
    const at = daysFromNow(-1)
    takeCardPayment({
      account,
      customer: customer!,
      subscription: stripeSubscription,
      amount,
      currency,
      outcome: card,
      description,
      at,
      product: plan,
      plan: plan._id,
    })
  }
  if (cancel_at_period_end) db.CardSubscriptions.change(stripeSubscription, draft => (draft.endsThen = true))
  // Subscriptions that have already ended stay as they are. All others continue.
  const isOver = cancel_at_period_end && paidUntil <= now()
  if (!RENEWED.includes(status!) || isOver) return
  // If the paid period is over, continues with the current period. The payments in between are not written.
  const isAhead = paidUntil > now()
  const { months } = common
  setPeriodEnd(
    stripeSubscription,
    isAhead ? paidUntil : endOfNextPeriod({ since: paidUntil, months, paidUntil: now(), zone }),
  )
}

/** Creates a subscription for every client who pays by card. */
export function writeSubscriptions() {
  const plans = db.SubscriptionPlans.find({ owner: PROFESSIONAL })
  for (const client of db.Clients.find({ 'subscriptionData.professionalId': PROFESSIONAL })) {
    const { stripeCustomer, plan_name } = client.subscriptionData
    const plan = plans.find(({ name }) => name === plan_name)
    if (stripeCustomer && plan) subscribe(client, plan)
  }
}

/** Returns the plan that a client has. If two plans have the same name, the price decides. */
function findPlan({ subscriptionData }: Client) {
  const { professionalId: owner, plan_name: name = '', plan_price } = subscriptionData
  const price = storedNumber(plan_price)
  const plans = db.SubscriptionPlans.find({ owner, name }).filter(
    plan => price === undefined || storedNumber(plan.price) === price,
  )
  return plans.find(({ removed }) => !removed) ?? plans[0]
}

/**
 * Creates the plan of a client again, because it was deleted or renamed. The price and period come from the client's
 * data or from the last paid invoices. The new plan is marked as deleted, so that it is not on sale.
 */
function restorePlan({ subscriptionData }: Client): Plan {
  const { professionalId: owner, plan_name: name = '', stripeCustomer: customer } = subscriptionData
  const { plan_price, plan_currency, plan_frecuency } = subscriptionData
  const paid = { customer: customer!, status: 'paid', total: { $gt: 0 } } as const
  const [last, former] = db.CardInvoices.find(paid, { sort: { createdAt: -1 }, limit: 2 })
  const months = last && former ? Math.round((+last.createdAt - +former.createdAt) / MONTH) : 1
  const _id = db.SubscriptionPlans.insert({
    owner,
    name,
    price: storedNumber(plan_price) ?? (last?.total ?? 0) / 100,
    currency: plan_currency ?? last?.currency ?? 'eur',
    trialPeriod: false,
    automations: [],
    frecuency: String(storedNumber(plan_frecuency) || Math.max(1, months)),
    visibleAllClients: false,
    removed: true,
    updatedAt: last?.createdAt ?? daysFromNow(0),
  })
  return db.SubscriptionPlans.findOne(_id)!
}

/**
 * Replaces subscriptions that older versions of the server have stored without a price. Otherwise, these subscriptions
 * would never be renewed.
 */
export function chargeOldSubscriptions() {
  const withSubscription = { 'subscriptionData.stripeSubscription': { $ne: null } }
  for (const client of db.Clients.find(withSubscription)) {
    const { stripeSubscription, coupon, start_date = client.createdAt ?? now() } = client.subscriptionData
    const formerSubscription = db.CardSubscriptions.findOne(stripeSubscription!)
    if (formerSubscription?.since || !accountOf(client)) continue
    if (formerSubscription) db.CardSubscriptions.remove(formerSubscription._id)
    const validCoupon = !formerSubscription && coupon && coupon.duration !== 'once'
    const discount = validCoupon ? discountOf(coupon, start_date, zoneOfTeam(client)) : undefined
    subscribe(client, findPlan(client) ?? restorePlan(client), discount)
  }
}
