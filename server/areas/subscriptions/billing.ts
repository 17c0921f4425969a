import { chargesOf } from '@/both/planCharges'
import type { Client } from '@/both/contract/clients'
import type { Coupon } from '@/both/contract/products'
import { now } from '../../time/clock'
import { cancel, onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import type { CardDiscount, CardSubscription } from '../../store/serverTables'
import { runAutomations } from '../clients'
import {
  endOfNext,
  mailInvoice,
  mailUnpaidEnd,
  openCardInvoice,
  takeCardPayment,
  voidOpenInvoices,
} from '../payments'
import { countCoupon } from '../products'
import { countPlanPacks, endPlanRenewals, givePlanPacks, renewPlanPacks } from '../vouchers'

type Subscription = Client['subscriptionData']

export const changeData = (clientId: string, changes: Partial<Subscription>) =>
  db.Clients.change(clientId, ({ subscriptionData }) => void Object.assign(subscriptionData, changes))

/** A coupon as it stands on a subscription from now on. */
export const discountOf = (coupon: Coupon, start: Date, zone: string | undefined) => ({
  coupon,
  start,
  ...(coupon.duration === 'repeating' && {
    end: endOfNext({ since: start, months: coupon.duration_in_months!, paidUntil: start, zone }),
  }),
})

/** Whether it makes a payment of that moment lower. */
export const holdsAt = ({ end }: Pick<CardDiscount, 'end'>, at: Date) => !end || at < end

const DAYS_TO_PAY = 7 * 24 * 3_600_000
/** A renewal can be paid until its period is over, and for some days at least: the server may have stood still. */
const lastDayToPay = (periodEnd: Date, askedAt = now()) =>
  new Date(Math.max(+periodEnd, +askedAt + DAYS_TO_PAY))

/** Takes what the next period costs. Tells whether it is paid. */
export function chargeNext(
  id: string,
  description: 'Subscription creation' | 'Subscription update',
  at: Date,
) {
  const subscription = db.CardSubscriptions.findOne(id)!
  const { account, customer, currency, card, discount, plan, zone } = subscription
  const holds = discount && holdsAt(discount, at)
  const { cents } = chargesOf(subscription, holds ? discount.coupon : undefined)[0]!
  const paidUntil = endOfNext(subscription)
  const coupon = holds && !discount.isCounted ? discount.coupon.id : undefined
  const invoice = takeCardPayment({
    ...{ coupon, account, customer, subscription: id, plan, currency, amount: cents },
    ...{ outcome: card, description, at, product: db.SubscriptionPlans.findOne(plan) },
  })
  const isPaid = !cents || card === 'succeeded'
  const isRenewal = description === 'Subscription update'
  mailInvoice(invoice, isRenewal ? { end: lastDayToPay(paidUntil), zone } : undefined)
  db.CardSubscriptions.change(id, draft => {
    delete draft.next
    draft.invoice = invoice
    delete draft.isPaidBack
    draft.askedAt = isPaid ? undefined : now()
    draft.paidSince = at
    draft.paidMonths = draft.months
    if (!holds || discount.coupon.duration === 'once') delete draft.discount
    else draft.discount!.isCounted = true
  })
  payUntil(id, paidUntil)
  if (isPaid && coupon) countCoupon(account, coupon)
  return isPaid
}

/** What a payment for a plan buys: the first one all that the plan gives, each one its packs. */
export function bringPaid(clientId: string, id: string, planId: string, at = now()) {
  const { begun, packsOf, since, paidSince = since } = db.CardSubscriptions.findOne(id)!
  if (begun !== planId) beginPlan(clientId, id, planId)
  if (packsOf !== planId) {
    db.CardSubscriptions.change(id, draft => {
      draft.packsOf = planId
      if (draft.plan === planId) delete draft.next
    })
    givePlanPacks(clientId, db.SubscriptionPlans.findOne(planId)!)
  }
  noteOnce(clientId, 'paidPlans', planId)
  const { planActive } = db.Clients.findOne(clientId)!.subscriptionData
  if (planActive !== false) bringPacks(clientId, paidSince, at)
}

/** Those that wait for the beginning of what is paid, and those that have come due. */
export function bringPacks(clientId: string, since: Date, at = since) {
  countPlanPacks(clientId, since, at)
  renewPlanPacks(clientId, at)
}

/** A trial and a first payment of its own come once for each client and plan. */
export const noteOnce = (clientId: string, which: 'triedPlans' | 'paidPlans', planId: string) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    subscriptionData[which] = [...new Set([...(subscriptionData[which] ?? []), planId])]
  })

/** All but its packs, which only a payment brings. */
export function beginPlan(clientId: string, id: string, planId: string) {
  db.CardSubscriptions.change(id, draft => (draft.begun = planId))
  const { automations } = db.SubscriptionPlans.findOne(planId)!
  runAutomations(
    clientId,
    automations.filter(({ type }) => type !== 'sessionsBonus'),
    { productId: planId },
  )
}

const KIND = 'renewSubscription'

/** The next payment falls due then. */
export function payUntil(id: string, paidUntil: Date) {
  db.CardSubscriptions.change(id, draft => (draft.paidUntil = paidUntil))
  schedule({ kind: KIND, key: id, at: paidUntil, payload: id })
  const client = clientWith(id)
  if (client) changeData(client._id, { current_period_end: paidUntil })
}

/** What is paid counts from the beginning of the service: until then, nothing ends and nothing is charged. */
export function waitForService(clientId: string, id: string) {
  cancel(KIND, id)
  changeData(clientId, { current_period_end: undefined })
}

/** The period that is paid already begins only now. */
export function beginPeriod(id: string, since: Date) {
  const { discount, since: bought } = db.CardSubscriptions.findOne(id)!
  db.CardSubscriptions.change(id, draft => (draft.since = draft.paidSince = since))
  const { months, paidMonths = months, zone } = db.CardSubscriptions.findOne(id)!
  const paidUntil = endOfNext({ since, months: paidMonths, paidUntil: since, zone })
  if (discount?.end) {
    const start = discount.start > bought ? paidUntil : since
    const { coupon, isCounted } = discount
    db.CardSubscriptions.change(
      id,
      draft => (draft.discount = { ...discountOf(coupon, start, zone), isCounted }),
    )
  }
  // The periods of a plan that was changed to begin with its first payment.
  if (paidMonths !== months) db.CardSubscriptions.change(id, draft => (draft.since = paidUntil))
  payUntil(id, paidUntil)
}

const clientWith = (id: string) => db.Clients.findOne({ 'subscriptionData.stripeSubscription': id })

/** Whoever goes on paying can use the app again. An archiving that is planned for later stays planned. */
export const readmit = (clientId: string) =>
  db.Clients.change(clientId, ({ subscriptionData }) => {
    if (subscriptionData.archived)
      Object.assign(subscriptionData, { archived: undefined, archivedAt: undefined })
  })

/** Nothing is charged any more, and what the plan would have brought does not come. */
export function stopBilling(clientId: string, id: string | undefined) {
  if (id) cancel(KIND, id)
  cancel('initiateService', clientId)
  endPlanRenewals(clientId)
}

/** Nothing runs any more. What was used and not paid is still owed. */
export function endSubscription(client: Client, status: 'canceled' | 'incomplete_expired', at: Date) {
  const { stripeSubscription, current_period_end = at, canceled_at = at } = client.subscriptionData
  const hasNeverBegun = client.subscriptionData.status === 'incomplete'
  db.CardSubscriptions.change(stripeSubscription!, draft => (draft.endsThen = true))
  stopBilling(client._id, stripeSubscription)
  if (hasNeverBegun) voidOpenInvoices({ subscription: stripeSubscription! })
  const ending =
    status === 'canceled'
      ? { cancel_at_period_end: true, current_period_end, canceled_at }
      : { cancel_at_period_end: false }
  changeData(client._id, { status, ended_at: at, ...ending })
}

function endUnpaid(client: Client, { _id, askedAt, paidUntil }: CardSubscription, invoice: string, at: Date) {
  const end = lastDayToPay(paidUntil, askedAt ?? paidUntil)
  if (askedAt && end > now()) {
    schedule({ kind: KIND, key: _id, at: end, payload: _id })
    return changeData(client._id, { current_period_end: end })
  }
  endSubscription(client, 'canceled', at)
  mailUnpaidEnd(invoice)
}

const LONGEST_STOP = 100 * 24 * 3_600_000

onDue<string>(KIND, (id, at) => {
  const subscription = db.CardSubscriptions.findOne(id)
  const client = clientWith(id)
  if (!subscription || !client) return
  const { status, planActive } = client.subscriptionData
  if (status === 'incomplete') return endSubscription(client, 'incomplete_expired', at)
  if (planActive === false) return waitForService(client._id, id)
  const unpaid = openCardInvoice(id)
  if (subscription.endsThen) {
    endSubscription(client, 'canceled', at)
    return unpaid && mailUnpaidEnd(unpaid._id)
  }
  if (unpaid) return endUnpaid(client, subscription, unpaid._id, at)
  // Nobody is charged for periods that were over long before a server runs again.
  const longAgo = new Date(+now() - LONGEST_STOP)
  if (endOfNext(subscription) < longAgo)
    return payUntil(id, endOfNext({ ...subscription, paidUntil: longAgo }))
  const isPaid = chargeNext(id, 'Subscription update', at)
  changeData(client._id, { status: isPaid ? 'active' : 'past_due' })
  if (isPaid) bringPaid(client._id, id, subscription.plan, at)
})
