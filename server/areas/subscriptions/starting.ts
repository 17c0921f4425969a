import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { randomId } from '@/both/ids'
import { paymentsOf, termsOf } from '@/both/planCharges'
import { holdsPlan, planForClient } from '@/both/takingPlan'
import { now } from '../../time/clock'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { laterOnClock, zoneOf } from '../../time/timeZones'
import { announcePurchase } from '../clients'
import { createCardSubscription, openCardInvoice, refuseDearer, voidOpenInvoices } from '../payments'
import { countCoupon, usableCoupon } from '../products'
import { endPlanRenewals, refuseEndedPack } from '../vouchers'
import {
  beginPeriod,
  beginPlan,
  bringPaid,
  changeData,
  chargeNext,
  discountOf,
  movePeriod,
  noteOnce,
  payUntil,
  readmit,
  stopBilling,
  waitForService,
} from './billing'
import { payLate } from './latePayment'
import { planDataOf } from './planData'
import { periodToPay } from './unpaidPeriod'
import type { CardInvoice, CardOutcome, CardPrice } from '../../store/serverTables'

interface Purchase {
  clientId: string
  planId: string
  /** What the card does, now and at each later payment. */
  card: CardOutcome
  /** As it was typed. */
  coupon?: string
  /** What the buyer has read of the payments, in cents. */
  shown?: readonly number[]
}

const DAY = 24 * 3_600_000

export const accountOf = ({ subscriptionData }: Pick<Client, 'subscriptionData'>) =>
  db.Professionals.findOne(subscriptionData.professionalId)?.paymentsData?.stripe_user_id

/** What is paid for begins and ends with the days of whoever gives it. */
export const zoneOfTeam = ({ subscriptionData }: Pick<Client, 'subscriptionData'>) =>
  zoneOf(db.Professionals.findOne(subscriptionData.professionalId)?.userId)

/** A plan that this client can take, on the terms of today. */
export function planFor({ subscriptionData }: Client, planId: string) {
  const onSale = { _id: planId, owner: subscriptionData.professionalId, removed: false }
  const plan = db.SubscriptionPlans.findOne(onSale) ?? refuse('planGone', 'Este plan ya no está a la venta.')
  return planForClient(plan, subscriptionData)
}

export const priceOf = (plan: Plan): CardPrice => ({
  ...termsOf(plan),
  plan: plan._id,
  currency: plan.currency,
})

/** What the client's document keeps of a plan as it was sold. */
export const soldAs = ({ _id, name, description, price, currency, frecuency, firstMonthExtra }: Plan) => ({
  plan_id: _id,
  plan_name: name,
  plan_description: description,
  plan_price: price,
  plan_currency: currency,
  plan_frecuency: frecuency,
  plan_extra: firstMonthExtra ?? undefined,
})

/**
 * A client takes a plan, and pays the first time unless it begins with a trial. Whoever has a plan is refused: see
 * `takingPlan`. With a card that does not pay, the subscription is "incomplete", and its invoice stays open; what
 * the plan brings then comes with the money. Belongs into a transaction.
 */
export function startSubscription({ clientId, planId, card, coupon: code, shown }: Purchase) {
  const client = db.Clients.findOne(clientId) ?? refuse('notFound', 'No hemos encontrado a este cliente.')
  const plan = planFor(client, planId)
  const account =
    accountOf(client) ?? refuse('noCardAccount', 'Este profesional todavía no cobra con tarjeta.')
  if (holdsPlan(client.subscriptionData, now()))
    refuse('holdsPlan', 'Ya tienes un plan. Cámbialo por otro en lugar de contratar un segundo.')
  refuseEndedPack(plan, client)
  const coupon = code ? usableCoupon(account, code, plan.currency) : undefined
  refuseDearer(paymentsOf(plan, coupon), shown)
  const { stripeCustomer: customer = `cus_${randomId()}`, stripeSubscription: former } =
    client.subscriptionData
  stopBilling(clientId, former)

  const at = now()
  const zone = zoneOfTeam(client)
  const trialEnd = plan.trialPeriod ? laterOnClock(at, plan.trialPeriod * DAY, zone) : undefined
  const discount = coupon && { ...discountOf(coupon, trialEnd ?? at, zone), isCounted: !!trialEnd }
  const paid = { ...priceOf(plan), account, customer, card, zone, ...(discount && { discount }) }
  const stripeSubscription = createCardSubscription({ ...paid, paidUntil: trialEnd ?? at })
  changeData(clientId, {
    ...soldAs(plan),
    ...{ stripeCustomer: customer, stripeSubscription, coupon },
    start_date: at,
    status: trialEnd ? 'trialing' : 'incomplete',
    // A trial begins at once; any other service when the professional starts it.
    planActive: !!trialEnd,
    planActiveDate: trialEnd && at,
    ...{ cancel_at_period_end: false, canceled_at: undefined, canceledBy: undefined, ended_at: undefined },
  })
  if (trialEnd) {
    payUntil(stripeSubscription, trialEnd)
    noteOnce(clientId, 'triedPlans', planId)
    countCoupon(account, coupon?.id)
  }
  const isPaid = !!trialEnd || chargeNext(stripeSubscription, 'Subscription creation', at)
  if (isPaid) welcome(clientId, stripeSubscription, plan)
  else {
    payUntil(stripeSubscription, new Date(+at + DAY))
    // The money for that one may come first.
    if (openCardInvoice(former))
      db.CardSubscriptions.change(former!, draft => (draft.former = planDataOf(client.subscriptionData)))
  }
  return db.Clients.findOne(clientId)!.subscriptionData.status!
}

/** What follows from the first payment, or from the beginning of a trial. */
function welcome(clientId: string, id: string, { _id, name }: Plan) {
  const { status, planActive, stripeCustomer: customer } = db.Clients.findOne(clientId)!.subscriptionData
  // Of a plan that had ended, nobody owes the last period any more, nor could it go on.
  voidOpenInvoices({ customer })
  endPlanRenewals(clientId)
  changeData(clientId, {
    ...(status === 'incomplete' && { status: 'active' }),
    waitingForOfferedPlan: false,
  })
  if (status === 'trialing') beginPlan(clientId, id, _id)
  else {
    readmit(clientId)
    // What the team had planned was for the time before.
    changeData(clientId, { archivedAt: undefined })
    // A service that runs already was not paid until now.
    if (planActive) beginPeriod(id, now())
    bringPaid(clientId, id, _id)
    if (!planActive) waitForService(clientId, id)
  }
  announcePurchase(db.Clients.findOne(clientId)!, name, 'plan')
}

/** The money for a subscription has arrived after all. */
export function afterPayment(invoice: CardInvoice) {
  const { customer, subscription: subscriptionId, plan: paidPlan } = invoice
  if (!subscriptionId) return
  // Later payments are taken from the card that has paid.
  db.CardSubscriptions.change(subscriptionId, draft => (draft.card = 'succeeded'))
  const client = db.Clients.findOne({ 'subscriptionData.stripeCustomer': customer })
  if (!client || openCardInvoice(subscriptionId)) return
  const { status, stripeSubscription } = client.subscriptionData
  const held = db.CardSubscriptions.findOne(subscriptionId)!
  const { begun, paidUntil } = held
  const plan = paidPlan ?? begun ?? held.plan
  if (status === 'canceled' || stripeSubscription !== subscriptionId)
    return payLate(client, { ...invoice, plan }, held)
  if (status === 'past_due' || status === 'issue') {
    changeData(client._id, { status: 'active' })
    readmit(client._id)
    // Nobody pays for a period that is over: it begins now.
    if (paidUntil <= now()) movePeriod(client._id, subscriptionId, now(), periodToPay(client, held)!.until)
    else payUntil(subscriptionId, paidUntil)
    bringPaid(client._id, subscriptionId, plan)
  }
  if (status === 'incomplete') welcome(client._id, subscriptionId, db.SubscriptionPlans.findOne(plan)!)
}
