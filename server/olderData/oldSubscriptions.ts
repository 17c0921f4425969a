import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { storedNumber } from '@/both/storedNumber'
import { accountOfTeam, discountOf } from '../areas/payments'
import { createMissingSubscription } from '../areas/subscriptions/createMissingSubscription'
import { zoneOfTeam } from '../areas/subscriptions/startSubscription'
import { db } from '../store/store'
import { now } from '../time/clock'

const MONTH = 30 * 24 * 3_600_000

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
    updatedAt: last?.createdAt ?? now(),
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
    const { stripeSubscription, coupon, status, current_period_end } = client.subscriptionData
    const { start_date = client.createdAt ?? now(), professionalId } = client.subscriptionData
    const formerSubscription = db.CardSubscriptions.findOne(stripeSubscription!)
    if (formerSubscription?.since || !accountOfTeam(professionalId)) continue
    if (formerSubscription) db.CardSubscriptions.remove(formerSubscription._id)
    const validCoupon = !formerSubscription && coupon && coupon.duration !== 'once'
    // The months of a coupon begin with the first payment.
    const start = (status === 'trialing' && current_period_end) || start_date
    const discount = validCoupon ? discountOf(coupon, start, zoneOfTeam(client)) : undefined
    createMissingSubscription(client, findPlan(client) ?? restorePlan(client), discount)
  }
}
