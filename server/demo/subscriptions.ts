import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { payUntil } from '../areas/subscriptions/billing'
import { createCardSubscription, takeCardPayment } from '../areas/payments'
import { accountOf, priceOf, soldAs, zoneOfTeam } from '../areas/subscriptions/starting'
import { now } from '../time/clock'
import { db } from '../store/store'
import { daysFromNow, PROFESSIONAL } from './core'

const UNPAID = ['past_due', 'issue', 'incomplete']
const RUNS_ON = ['active', 'trialing', ...UNPAID]

const MONTH = 30 * 24 * 3_600_000

function subscribe(client: Client, plan: Plan) {
  const { _id, createdAt, subscriptionData } = client
  const { stripeCustomer: customer, status, current_period_end, cancel_at_period_end } = subscriptionData
  const paidUntil = current_period_end ?? daysFromNow(30)
  const common = { ...priceOf(plan), account: accountOf(client)!, customer: customer!, next: undefined }
  const isUnpaid = UNPAID.includes(status!)
  const card = isUnpaid ? 'failed' : 'succeeded'
  const hasBegun = status !== 'incomplete' && { begun: plan._id, packsOf: plan._id }
  const zone = zoneOfTeam(client)
  const stripeSubscription = createCardSubscription({ ...common, ...hasBegun, card, paidUntil, zone })
  const [first] = db.CardInvoices.find({ customer: customer! }, { sort: { createdAt: 1 }, limit: 1 })
  const start_date = first?.createdAt ?? createdAt
  const known = {
    ...(first && { paidPlans: [plan._id] }),
    ...(plan.trialPeriod && { triedPlans: [plan._id] }),
  }
  const bought = { ...soldAs(plan), ...known, stripeSubscription, start_date }
  db.Clients.change(_id, draft => void Object.assign(draft.subscriptionData, bought))
  if (isUnpaid) {
    const description = status === 'incomplete' ? 'Subscription creation' : 'Subscription update'
    const { account, amount, currency } = common
    const at = daysFromNow(-1)
    takeCardPayment({
      ...{ account, customer: customer!, subscription: stripeSubscription, amount, currency },
      ...{ outcome: card, description, at, product: plan, plan: plan._id },
    })
  }
  if (cancel_at_period_end) db.CardSubscriptions.change(stripeSubscription, draft => (draft.endsThen = true))
  // What ran out before the system told so stays as it is; all else is paid on.
  const isOver = cancel_at_period_end && paidUntil <= now()
  if (RUNS_ON.includes(status!) && !isOver) payUntil(stripeSubscription, paidUntil)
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

/** When a plan has lost its name since, those who have it keep it as they have paid it last. */
function planOnceSold({ subscriptionData }: Client): Plan {
  const { professionalId: owner, plan_name: name = '', stripeCustomer: customer } = subscriptionData
  const paid = { customer: customer!, status: 'paid', total: { $gt: 0 } } as const
  const [last, former] = db.CardInvoices.find(paid, { sort: { createdAt: -1 }, limit: 2 })
  const months = last && former ? Math.round((+last.createdAt - +former.createdAt) / MONTH) : 1
  const _id = db.SubscriptionPlans.insert({
    ...{ owner, name, price: (last?.total ?? 0) / 100, currency: last?.currency ?? 'eur' },
    ...{ frecuency: String(Math.max(1, months)), trialPeriod: false, automations: [] },
    ...{ visibleAllClients: false, removed: true, updatedAt: last?.createdAt ?? daysFromNow(0) },
  })
  return db.SubscriptionPlans.findOne(_id)!
}

/** Subscriptions from before plans were charged have no price, and none of them would ever be renewed. */
export function chargeOldSubscriptions() {
  const pays = { 'subscriptionData.stripeSubscription': { $ne: null } }
  for (const client of db.Clients.find(pays)) {
    const { professionalId: owner, plan_name: name = '', stripeSubscription } = client.subscriptionData
    const held = db.CardSubscriptions.findOne(stripeSubscription!)
    if (held?.since || !accountOf(client)) continue
    if (held) db.CardSubscriptions.remove(held._id)
    subscribe(client, db.SubscriptionPlans.findOne({ owner, name }) ?? planOnceSold(client))
  }
}
