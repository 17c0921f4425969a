/**
 * Charges the plans to which clients have subscribed. Each subscription (`CardSubscriptions`) has one piece of due
 * work, which runs at the end of the paid period. It charges the next period, ends the subscription, or gives the
 * client more time to pay. `subscriptionState.ts` in `payments` stores the result.
 */
import { isChargedBefore } from '@/both/clientSubscription'
import { chargesOf } from '@/both/planCharges'
import { now } from '../../time/clock'
import { onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import {
  daysLeft,
  endOfNextPeriod,
  endSubscription,
  isDiscountValidAt,
  lastMomentToPay,
  mailInvoice,
  mailRefusedRenewal,
  mailUnpaidEnd,
  openCardInvoice,
  RENEWAL,
  setPeriodEnd,
  startNextPeriod,
  takeCardPayment,
  waitForService,
} from '../payments'
import { givePaidContent, unarchiveClient } from './paidContent'

/**
 * Charges the next period, and mails the invoice. Returns whether the period is paid: if the bank refuses the card, the
 * invoice stays open.
 */
export function chargeNextPeriod(
  id: string,
  description: 'Subscription creation' | 'Subscription update',
  at: Date,
) {
  const subscription = db.CardSubscriptions.findOne(id)!
  const { account, customer, currency, card, discount, plan } = subscription
  const isDiscounted = discount && isDiscountValidAt(discount, at)
  const { cents } = chargesOf(subscription, isDiscounted ? discount.coupon : undefined)[0]!
  const invoice = takeCardPayment({
    coupon: isDiscounted && !discount.isCounted ? discount.coupon.id : undefined,
    account,
    customer,
    subscription: id,
    plan,
    currency,
    amount: cents,
    outcome: card,
    description,
    at,
    product: db.SubscriptionPlans.findOne(plan),
  })
  const isPaid = !cents || card === 'succeeded'
  const isLasting = isDiscounted && discount.coupon.duration !== 'once'
  const remaining = isLasting ? { ...discount, isCounted: true } : undefined
  const until = startNextPeriod(id, { invoice, at, isPaid, discount: remaining })
  mailInvoice(invoice, until)
  if (until) mailRefusedRenewal(invoice, until)
  return isPaid
}

const LONGEST_STOP = 100 * 24 * 3_600_000

/**
 * Charges the next period or ends the subscription. Runs at the end of a paid period or, if the bank has refused a
 * payment, at the last time to pay.
 */
onDue<string>(RENEWAL, (id, at) => {
  const subscription = db.CardSubscriptions.findOne(id)
  const client = db.Clients.findOne({ 'subscriptionData.stripeSubscription': id })
  if (!subscription || !client) return
  const { status, planActive, archivedAt, cancel_at_period_end: isCanceled } = client.subscriptionData
  if (status === 'incomplete') return endSubscription(client, 'incomplete_expired', at)
  if (planActive === false) return waitForService(id)
  const { endsThen, paidUntil } = subscription
  const unpaid = openCardInvoice(id)
  const payBy = lastMomentToPay(subscription)
  if (unpaid && !endsThen && payBy > now()) return setPeriodEnd(id, paidUntil, payBy)
  if (unpaid || endsThen) {
    endSubscription(client, 'canceled', at)
    // Client and trainer get a mail that says for how many days the plan continues if the client still pays.
    const days = daysLeft(db.Clients.findOne(client._id)!, subscription)
    if (unpaid) mailUnpaidEnd(unpaid._id, days ?? 0, !isCanceled)
    return
  }
  if (archivedAt && archivedAt >= at && !isChargedBefore(archivedAt, at))
    return schedule({ kind: RENEWAL, key: id, at: new Date(+archivedAt + 1), payload: id })
  // If the server was stopped for a long time, periods that ended more than 100 days ago are not charged.
  const longAgo = new Date(+now() - LONGEST_STOP)
  if (endOfNextPeriod(subscription) < longAgo)
    return setPeriodEnd(id, endOfNextPeriod({ ...subscription, paidUntil: longAgo }))
  if (!chargeNextPeriod(id, 'Subscription update', at)) return
  unarchiveClient(client._id)
  givePaidContent(client._id, id, subscription.plan, at)
})
