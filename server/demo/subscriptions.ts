import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { payUntil } from '../areas/subscriptions/billing'
import { createCardSubscription, takeCardPayment } from '../areas/payments'
import { priceOf, soldAs } from '../areas/subscriptions/starting'
import { db, transaction } from '../store/store'
import { zoneOf } from '../timeZones'
import { CARD_ACCOUNT, daysFromNow, PROFESSIONAL } from './core'

const UNPAID = ['past_due', 'issue', 'incomplete']
const RUNS_ON = ['active', 'trialing', ...UNPAID]

function subscribe({ _id, createdAt, subscriptionData }: Client, plan: Plan) {
  const { stripeCustomer: customer, status, current_period_end, cancel_at_period_end } = subscriptionData
  const paidUntil = current_period_end ?? daysFromNow(30)
  const common = { ...priceOf(plan), account: CARD_ACCOUNT, customer: customer!, next: undefined }
  const isUnpaid = UNPAID.includes(status!)
  const card = isUnpaid ? 'failed' : 'succeeded'
  const stripeSubscription = createCardSubscription({ ...common, card, paidUntil, zone: zoneOf() })
  const bought = { ...soldAs(plan), stripeSubscription, start_date: createdAt }
  db.Clients.change(_id, client => void Object.assign(client.subscriptionData, bought))
  if (isUnpaid) {
    const description = status === 'incomplete' ? 'Subscription creation' : 'Subscription update'
    const { account, amount, currency } = common
    const at = daysFromNow(-1)
    takeCardPayment({
      ...{ account, customer: customer!, subscription: stripeSubscription, amount, currency },
      ...{ outcome: card, description, at },
    })
  }
  if (cancel_at_period_end) db.CardSubscriptions.change(stripeSubscription, draft => (draft.endsThen = true))
  if (RUNS_ON.includes(status!) && paidUntil > new Date()) payUntil(stripeSubscription, paidUntil)
}

/** Everybody who pays by card has one of the plans on sale. */
export function writeSubscriptions() {
  const plans = db.SubscriptionPlans.find({ owner: PROFESSIONAL })
  for (const client of db.Clients.find({ 'subscriptionData.professionalId': PROFESSIONAL })) {
    const { stripeCustomer, plan_name } = client.subscriptionData
    const plan = plans.find(({ name }) => name === plan_name)
    if (stripeCustomer && plan) subscribe(client, plan)
  }
}

/** Those from before plans were charged have no price, and no service of theirs could begin. */
export const replaceOldSubscriptions = () =>
  transaction(() => {
    const old = db.CardSubscriptions.find({ since: null })
    for (const { _id } of old) db.CardSubscriptions.remove(_id)
    if (old.length) writeSubscriptions()
  })
