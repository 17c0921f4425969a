import { hasSubscription, isChargedBefore } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { randomId } from '@/both/ids'
import { paymentsOf, termsOf } from '@/both/planCharges'
import { planForClient } from '@/both/subscribeRules'
import { now } from '../../time/clock'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { laterOnClock, zoneOf } from '../../time/timeZones'
import { announcePurchase } from '../clients'
import {
  accountToPay,
  activateSubscription,
  createSubscription,
  discountOf,
  keepFormerPlan,
  refuseHigherPrice,
  voidOpenInvoices,
} from '../payments'
import { countCoupon, usableCoupon } from '../products'
import { endPlanRenewals, refuseEndedVoucher } from '../vouchers'
import { chargeNextPeriod } from './billing'
import {
  cancelPlannedArchiving,
  givePaidContent,
  runPlanAutomations,
  storePlanUse,
  unarchiveClient,
} from './paidContent'
import type { CardOutcome, CardPrice } from '../../store/serverTables'

interface Purchase {
  clientId: string
  planId: string
  /** The result of every payment with this test card. */
  card: CardOutcome
  /** The code of the coupon, as the client has typed it. */
  coupon?: string
  /** The payments that the page showed to the buyer, in cents. Higher payments are refused. */
  shown?: readonly number[]
}

const DAY = 24 * 3_600_000

/** Returns the time zone of the team's owner, in which paid periods begin and end. */
export const zoneOfTeam = ({ subscriptionData }: Pick<Client, 'subscriptionData'>) =>
  zoneOf(db.Professionals.findOne(subscriptionData.professionalId)?.userId)

/** Returns a plan that this client can buy, with the price and trial that apply to this client, or throws. */
export function planFor({ subscriptionData }: Client, planId: string) {
  const onSale = { _id: planId, owner: subscriptionData.professionalId, removed: false }
  const plan = db.SubscriptionPlans.findOne(onSale) ?? refuse('planGone')
  return planForClient(plan, subscriptionData)
}

export const priceOf = (plan: Plan): CardPrice => ({
  ...termsOf(plan),
  plan: plan._id,
  currency: plan.currency,
})

/** The fields of a plan that are copied to the client when the plan is sold. */
export const planFieldsOfClient = (plan: Plan) => ({
  plan_id: plan._id,
  plan_name: plan.name,
  plan_description: plan.description,
  plan_price: plan.price,
  plan_currency: plan.currency,
  plan_frecuency: plan.frecuency,
  plan_extra: plan.firstMonthExtra ?? undefined,
})

/**
 * Starts a subscription, and charges the first payment unless the plan begins with a trial. Returns the status of the
 * subscription. If the card is refused, the status is "incomplete" and the invoice stays open: the client gets the
 * content of the plan when the invoice is paid. Throws if the client already has a plan, which must be changed instead
 * (see `subscribeRoute`). Call it inside a transaction.
 */
export function startSubscription({ clientId, planId, card, coupon: code, shown }: Purchase) {
  const client = db.Clients.findOne(clientId) ?? refuse('notFound')
  const plan = planFor(client, planId)
  const account = accountToPay(client.subscriptionData.professionalId)
  if (hasSubscription(client.subscriptionData, now())) refuse('holdsPlan')
  refuseEndedVoucher(plan, client)
  const coupon = code ? usableCoupon(account, code, plan.currency) : undefined
  refuseHigherPrice(paymentsOf(plan, coupon), shown)
  const { stripeCustomer: customer = `cus_${randomId()}`, archivedAt } = client.subscriptionData
  const at = now()
  const zone = zoneOfTeam(client)
  const trialEnd = plan.trialPeriod ? laterOnClock(at, plan.trialPeriod * DAY, zone) : undefined
  const discount = coupon && { ...discountOf(coupon, trialEnd ?? at, zone), isCounted: !!trialEnd }
  const terms = { ...priceOf(plan), account, customer, card, zone, discount, paidUntil: trialEnd ?? at }
  const planFields = { ...planFieldsOfClient(plan), coupon, start_date: at }
  const id = createSubscription(client, terms, planFields, !!trialEnd)
  if (trialEnd) {
    storePlanUse(clientId, 'triedPlans', planId)
    countCoupon(account, coupon?.id)
    // Cancels an archiving that was planned before this purchase, unless it prevents the first payment.
    if (archivedAt && isChargedBefore(archivedAt, trialEnd)) cancelPlannedArchiving(clientId)
  }
  if (trialEnd || chargeNextPeriod(id, 'Subscription creation', at)) afterFirstPayment(clientId, id, plan)
  else keepFormerPlan(client)
  return db.Clients.findOne(clientId)!.subscriptionData.status!
}

/** Gives the client the content of the plan. Runs after the first payment, or at the beginning of a trial. */
export function afterFirstPayment(clientId: string, id: string, { _id, name }: Plan) {
  const { status, stripeCustomer: customer } = db.Clients.findOne(clientId)!.subscriptionData
  // The last period of a former plan no longer has to be paid, because that plan cannot continue.
  voidOpenInvoices({ customer })
  endPlanRenewals(clientId)
  db.Clients.change(clientId, draft => (draft.subscriptionData.waitingForOfferedPlan = false))
  if (status === 'trialing') runPlanAutomations(clientId, id, _id)
  else {
    unarchiveClient(clientId)
    // Cancels an archiving that was planned before this payment.
    cancelPlannedArchiving(clientId)
    activateSubscription(id)
    givePaidContent(clientId, id, _id)
  }
  announcePurchase(db.Clients.findOne(clientId)!, name, 'plan')
}
