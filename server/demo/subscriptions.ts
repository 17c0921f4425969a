import { createMissingSubscription } from '../areas/subscriptions/createMissingSubscription'
import { db } from '../store/store'
import { PROFESSIONAL } from './core'

/** Creates a subscription for every client who pays by card. */
export function writeSubscriptions() {
  const plans = db.SubscriptionPlans.find({ owner: PROFESSIONAL })
  for (const client of db.Clients.find({ 'subscriptionData.professionalId': PROFESSIONAL })) {
    const { stripeCustomer, plan_name } = client.subscriptionData
    const plan = plans.find(({ name }) => name === plan_name)
    if (stripeCustomer && plan) createMissingSubscription(client, plan)
  }
}
