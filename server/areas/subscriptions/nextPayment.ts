import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { chargesOf, termsOf, type Charge } from '@/both/planCharges'
import { db } from '../../store/store'
import type { CardSubscription } from '../../store/serverTables'
import { openCardInvoice } from '../payments'
import { couponAgain, isInCurrency } from '../products'
import { discountOf, hasNeverPaid, holdsAt } from './billing'

/** The discount on the next payment, as long as the plan goes on. */
const presentDiscount = ({ discount, paidUntil }: CardSubscription) =>
  discount && holdsAt(discount, paidUntil) ? discount : undefined

/**
 * The same for whoever goes on, also in the currency of another plan. A use that no payment has counted yet was free for
 * others since the plan was cancelled, and is asked for again.
 */
export function discountOnwards(held: CardSubscription, currency = held.currency) {
  const { account, endsThen, paidUntil, zone } = held
  const present = presentDiscount(held)
  if (!present || !isInCurrency(present.coupon, currency)) return undefined
  if (present.isCounted || !endsThen) return present
  const coupon = couponAgain(account, present.coupon.id, currency)
  return coupon && discountOf(coupon, paidUntil, zone)
}

/** A first payment that was refused is tried again with its coupon, which others may have used once it had expired. */
function couponOfPurchase(
  { subscriptionData }: Client,
  { _id, account }: CardSubscription,
  currency: string,
) {
  const { coupon } = subscriptionData
  const isStillHeld = openCardInvoice(_id)?.coupon === coupon?.id
  return coupon && couponAgain(account, coupon.id, currency, isStillHeld ? 1 : 0)
}

/** What somebody pays next who goes on with the plan, or with another one: the page tells it, and the server charges by it. */
export function nextPayment(client: Client, held: CardSubscription, plan?: Plan) {
  const { subscriptionData } = client
  const { currency } = plan ?? held
  const isNew = subscriptionData.stripeSubscription === held._id && hasNeverPaid(subscriptionData)
  const former = isNew ? subscriptionData.coupon : presentDiscount(held)?.coupon
  const coupon = isNew ? couponOfPurchase(client, held, currency) : discountOnwards(held, currency)?.coupon
  const [{ cents }] = chargesOf(plan ? termsOf(plan) : held, coupon) as [Charge]
  return { cents, currency, coupon, lostCoupon: coupon ? undefined : former?.id }
}

/** For which plan the present period was paid. Older subscriptions do not know its invoice. */
export const paidPlanOf = ({ invoice, customer }: CardSubscription) => {
  const ofPlans = { customer, plan: { $ne: null }, status: 'paid' } as const
  return db.CardInvoices.findOne(invoice ?? ofPlans, { sort: { createdAt: -1 } })?.plan
}

/** Whether a plan costs no more than what was paid, neither each month nor the first time. */
function isCovered(plan: Plan, held: CardSubscription, paidPlan: string) {
  const sold = paidPlan === held.plan ? undefined : db.SubscriptionPlans.findOne(paidPlan)
  const paid = sold ? termsOf(sold) : held
  const { paidAmount = paid.amount, paidMonths = paid.months } = held
  const { amount, months } = termsOf(plan)
  const [first] = chargesOf(termsOf(plan))
  return amount / months <= paidAmount / paidMonths && first!.cents <= paidAmount
}

/**
 * Whether all that another plan brings, but its packs, comes with the change, or only with the first payment for it.
 * Clients who change by themselves get the things of one plan with each payment besides those that it was for, and only
 * where they cost no more: else they could collect all plans for the price of one.
 */
export function comesAtOnce(client: Client, held: CardSubscription, plan: Plan, isOwnChange: boolean) {
  const isPaid = client.subscriptionData.status === 'active' && !held.isPaidBack && !openCardInvoice(held._id)
  if (!isPaid || !isOwnChange) return isPaid
  const paidPlan = paidPlanOf(held)
  if (!paidPlan || paidPlan === plan._id) return !!paidPlan
  return held.broughtBesides ? held.broughtBesides === plan._id : isCovered(plan, held, paidPlan)
}
