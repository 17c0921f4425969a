import { hasNeverPaid } from '@/both/clientSubscription'
import type { Client } from '@/both/contract/clients'
import type { Plan } from '@/both/contract/products'
import { chargesOf, termsOf, type Charge } from '@/both/planCharges'
import { db } from '../../store/store'
import type { CardSubscription } from '../../store/serverTables'
import { discountOf, isDiscountValidAt, openCardInvoice } from '../payments'
import { reusableCoupon, isInCurrency } from '../products'
import { invoiceOfPeriod } from '../vouchers'

/** Returns the discount on the next payment, or undefined if the discount ends before that payment. */
const presentDiscount = ({ discount, paidUntil }: CardSubscription) =>
  discount && isDiscountValidAt(discount, paidUntil) ? discount : undefined

/**
 * Returns the discount that remains if the client keeps the plan, or changes to a plan in `currency`. If the plan was
 * canceled before any payment has used the coupon, checks the coupon again, because other clients may have used it up
 * since.
 */
export function remainingDiscount(subscription: CardSubscription, currency = subscription.currency) {
  const { account, endsThen, paidUntil, zone } = subscription
  const present = presentDiscount(subscription)
  if (!present || !isInCurrency(present.coupon, currency)) return undefined
  if (present.isCounted || !endsThen) return present
  const coupon = reusableCoupon(account, present.coupon.id, currency)
  return coupon && discountOf(coupon, paidUntil, zone)
}

/**
 * Returns the coupon for another attempt at a refused first payment, or undefined if the coupon can no longer be used.
 * While the invoice is open, one use of the coupon is reserved for this client.
 */
function couponOfPurchase(
  { subscriptionData }: Client,
  { _id, account }: CardSubscription,
  currency: string,
) {
  const { coupon } = subscriptionData
  const isReserved = openCardInvoice(_id)?.coupon === coupon?.id
  return coupon && reusableCoupon(account, coupon.id, currency, isReserved ? 1 : 0)
}

/**
 * Returns what the client pays next for the present plan, or after a change to `plan`. The page shows this amount, and
 * the server charges it. In the result, `lostCoupon` is the code of the client's present coupon if it does not apply to
 * this payment.
 */
export function nextPayment(client: Client, subscription: CardSubscription, plan?: Plan) {
  const { subscriptionData } = client
  const { currency } = plan ?? subscription
  const isNew = subscriptionData.stripeSubscription === subscription._id && hasNeverPaid(subscriptionData)
  const former = isNew ? subscriptionData.coupon : presentDiscount(subscription)?.coupon
  const coupon = isNew
    ? couponOfPurchase(client, subscription, currency)
    : remainingDiscount(subscription, currency)?.coupon
  const [{ cents }] = chargesOf(plan ? termsOf(plan) : subscription, coupon) as [Charge]
  return { cents, currency, coupon, lostCoupon: coupon ? undefined : former?.id }
}

/** Returns the id of the plan for which the present period was paid. */
export const paidPlanOf = (subscription: CardSubscription) => invoiceOfPeriod(subscription)?.plan

/**
 * Whether `plan` costs no more than the client has paid for the present period. Compares the prices per month, and the
 * first payment.
 */
function isCovered(plan: Plan, subscription: CardSubscription, paidPlan: string) {
  const sold = paidPlan === subscription.plan ? undefined : db.SubscriptionPlans.findOne(paidPlan)
  const paid = sold ? termsOf(sold) : subscription
  const { paidAmount = paid.amount, paidMonths = paid.months } = subscription
  const { amount, months } = termsOf(plan)
  const [first] = chargesOf(termsOf(plan))
  return amount / months <= paidAmount / paidMonths && first!.cents <= paidAmount
}

/**
 * Whether a client who changes to another plan gets the content of the new plan immediately. Otherwise, the content
 * comes with the first payment for the new plan. Vouchers always come with this payment.
 *
 * If the trainer changes the plan, the client gets the content immediately, provided that the present period is paid.
 * Clients who change the plan themselves get the content of one other plan per payment, and only if that plan costs no
 * more than the paid one. Otherwise, they could collect the content of all plans for the price of one.
 *
 * If no plan has begun yet, the new plan is bought now, and its content comes with its trial or its first payment.
 */
export function getsContentAtOnce(
  client: Client,
  subscription: CardSubscription,
  plan: Plan,
  isByClient: boolean,
) {
  if (hasNeverPaid(client.subscriptionData)) return !!plan.trialPeriod
  const isPaid =
    client.subscriptionData.status === 'active' &&
    !subscription.isPaidBack &&
    !openCardInvoice(subscription._id)
  if (!isPaid || !isByClient) return isPaid
  const paidPlan = paidPlanOf(subscription)
  if (!paidPlan || paidPlan === plan._id) return !!paidPlan
  return subscription.broughtBesides
    ? subscription.broughtBesides === plan._id
    : isCovered(plan, subscription, paidPlan)
}
