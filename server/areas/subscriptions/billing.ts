/**
 * Charges the plans to which clients have subscribed. Each subscription (`CardSubscriptions`) has one piece of due
 * work, which runs at the end of the paid period. It charges the next period, ends the subscription, or gives the
 * client more time to pay. The status is stored in `subscriptionData.status` of the client: `clientSubscription.ts` in
 * `src/both` explains each status, and which one comes next.
 *
 * `startSubscription.ts` sells plans, `changePlan.ts` changes them, `serviceStart.ts` starts the paid period, and
 * `latePayment.ts` handles payments for plans that have ended.
 */
import { hasNeverPaid, isChargedBefore } from '@/both/clientSubscription'
import { chargesOf } from '@/both/planCharges'
import type { Client } from '@/both/contract/clients'
import type { Coupon } from '@/both/contract/products'
import { monthsApart } from '@/both/days'
import { now } from '../../time/clock'
import { cancel, onDue, schedule } from '../../work/dueWork'
import { db } from '../../store/store'
import { daysLeft } from './unpaidPeriod'
import type { CardDiscount, CardSubscription } from '../../store/serverTables'
import { atLocal, dayIn } from '../../time/timeZones'
import {
  endOfNextPeriod,
  laterByMonths,
  mailInvoice,
  mailRefusedRenewal,
  mailUnpaidEnd,
  openCardInvoice,
  takeCardPayment,
  voidOpenInvoices,
} from '../payments'
import { endPlanRenewals, movePlanRenewals, pausePlanRenewals, zoneOfClient } from '../vouchers'
import { givePaidContent, unarchiveClient } from './paidContent'

type Subscription = Client['subscriptionData']

export const changeSubscriptionData = (clientId: string, changes: Partial<Subscription>) =>
  db.Clients.change(clientId, ({ subscriptionData }) => void Object.assign(subscriptionData, changes))

/** Returns the discount that a coupon gives to a subscription from `start` on. */
export const discountOf = (coupon: Coupon, start: Date, zone: string | undefined) => ({
  coupon,
  start,
  ...(coupon.duration === 'repeating' && {
    end: endOfNextPeriod({ since: start, months: coupon.duration_in_months!, paidUntil: start, zone }),
  }),
})

const DAY = 24 * 3_600_000
/**
 * Whether the discount applies to a payment at the given time. After a change of plan, the first payment without the
 * discount can be due up to three days before `end`: on March 28 instead of March 31.
 */
export const isDiscountValidAt = ({ end }: Pick<CardDiscount, 'end'>, at: Date) =>
  !end || +at < +end - 4 * DAY

const DAYS_TO_PAY = 7
/** Returns the last millisecond of the day that is `daysLater` days after `moment`. */
const endOfDay = (zone = 'UTC', moment = now(), daysLater = 0) =>
  new Date(+atLocal(dayIn(zone, moment), 24 * (daysLater + 1), zone) - 1)

/**
 * Returns until when the client can still pay after the bank has refused the charge. Subscriptions in old data have no
 * `payBy`. For them, this is the end of the unpaid period or, if that is later, seven days after the client was asked
 * to pay (`askedAt`).
 */
const lastMomentToPay = ({ payBy, askedAt, paidUntil, zone }: CardSubscription) => {
  const sevenDaysLater = askedAt ? +askedAt + DAYS_TO_PAY * DAY : 0
  return payBy ?? endOfDay(zone, new Date(Math.max(+paidUntil, sevenDaysLater)))
}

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
  const paidUntil = endOfNextPeriod(subscription)
  const coupon = isDiscounted && !discount.isCounted ? discount.coupon.id : undefined
  const invoice = takeCardPayment({
    coupon,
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
  const isRefusedRenewal = !isPaid && description === 'Subscription update'
  const until = isRefusedRenewal ? storeLastDayToPay(id) : undefined
  const payBy = until?.end
  mailInvoice(invoice, until)
  if (until) mailRefusedRenewal(invoice, until)
  db.CardSubscriptions.change(id, draft => {
    delete draft.next
    draft.invoice = invoice
    delete draft.isPaidBack
    draft.payBy = payBy
    delete draft.askedAt
    draft.paidSince = at
    draft.paidMonths = draft.months
    draft.paidAmount = draft.amount
    delete draft.broughtBesides
    if (!isDiscounted || discount.coupon.duration === 'once') delete draft.discount
    else draft.discount!.isCounted = true
  })
  setPeriodEnd(id, paidUntil, payBy)
  return isPaid
}

/**
 * Stores and returns the last day on which the client can pay a refused renewal. The day ends in the time zone of the
 * client.
 */
function storeLastDayToPay(id: string) {
  const client = clientOfSubscription(id)!
  const zone = zoneOfClient(client)
  const end = endOfDay(zone, now(), DAYS_TO_PAY)
  changeSubscriptionData(client._id, { lastDayToPay: dayIn(zone, end) })
  return { end, zone }
}

const KIND = 'renewSubscription'

/**
 * Stores the end of the present period, and schedules the due work that follows it. `due` is the time of this work.
 * Default: the end of the period. If the bank has refused the payment for this period, `due` is the last time to pay.
 */
export function setPeriodEnd(id: string, paidUntil: Date, due = paidUntil) {
  db.CardSubscriptions.change(id, draft => (draft.paidUntil = paidUntil))
  schedule({ kind: KIND, key: id, at: due, payload: id })
  const client = clientOfSubscription(id)
  if (client) changeSubscriptionData(client._id, { current_period_end: due })
}

/**
 * Suspends the billing of a client who has paid before the service starts. The paid period only begins with the
 * service, so its end is unknown until then.
 */
export function waitForService(clientId: string, id: string) {
  cancel(KIND, id)
  changeSubscriptionData(clientId, { current_period_end: undefined })
}

/** Starts the period that the client has already paid. Called when the service starts. */
export function startPaidPeriod(id: string, since: Date) {
  const { discount } = db.CardSubscriptions.findOne(id)!
  db.CardSubscriptions.change(id, draft => (draft.since = draft.paidSince = since))
  const { months, paidMonths = months, zone } = db.CardSubscriptions.findOne(id)!
  const paidUntil = endOfNextPeriod({ since, months: paidMonths, paidUntil: since, zone })
  if (discount?.end) {
    const { coupon, isCounted } = discount
    // If no payment has used the coupon yet, the months of the discount start with the next payment.
    const start = isCounted ? since : paidUntil
    db.CardSubscriptions.change(
      id,
      draft => (draft.discount = { ...discountOf(coupon, start, zone), isCounted }),
    )
  }
  // If the client has changed to a plan with longer or shorter periods, later periods are counted from the first
  // payment for the new plan.
  if (paidMonths !== months) db.CardSubscriptions.change(id, draft => (draft.since = paidUntil))
  setPeriodEnd(id, paidUntil)
}

/**
 * Moves the present period of a subscription to other dates, together with everything that depends on them: the
 * renewals of vouchers, and the end of a coupon.
 */
export function movePeriod(clientId: string, id: string, paidSince: Date, paidUntil: Date) {
  const subscription = db.CardSubscriptions.findOne(id)!
  const { months, paidMonths = months, zone = 'UTC' } = subscription
  const former = subscription.paidSince ?? laterByMonths(subscription.paidUntil, -paidMonths, zone)
  const daysOf = (from: Date, to: Date) => ({ sinceDay: dayIn(zone, from), untilDay: dayIn(zone, to) })
  movePlanRenewals(clientId, daysOf(former, subscription.paidUntil), daysOf(paidSince, paidUntil))
  db.CardSubscriptions.change(id, draft => {
    const { end } = draft.discount ?? {}
    const monthsLeft = end && monthsApart(dayIn(zone, subscription.paidUntil), dayIn(zone, end))
    if (monthsLeft !== undefined) draft.discount!.end = laterByMonths(paidUntil, monthsLeft, zone)
    // Later periods are counted from the start of the present period. If the present period is longer or shorter than
    // usual, they are counted from its end.
    const isWhole = +laterByMonths(paidSince, months, zone) === +paidUntil
    Object.assign(draft, { since: isWhole ? paidSince : paidUntil, paidSince })
  })
  setPeriodEnd(id, paidUntil)
}

const clientOfSubscription = (id: string) => db.Clients.findOne({ 'subscriptionData.stripeSubscription': id })

/** Cancels the next charge and the scheduled start of the service. */
export function stopBilling(clientId: string, id: string | undefined) {
  if (id) cancel(KIND, id)
  cancel('initiateService', clientId)
}

/**
 * Ends a subscription immediately. If the client has used a period without paying for it, the invoice for this period
 * stays open.
 */
export function endSubscription(client: Client, status: 'canceled' | 'incomplete_expired', at: Date) {
  const { stripeSubscription, current_period_end = at, canceled_at = at } = client.subscriptionData
  db.CardSubscriptions.change(stripeSubscription!, draft => (draft.endsThen = true))
  stopBilling(client._id, stripeSubscription)
  if (hasNeverPaid(client.subscriptionData)) voidOpenInvoices({ subscription: stripeSubscription! })
  // The client can still pay for the last period, and then gets its vouchers. So the renewals of the vouchers are only
  // paused.
  else if (openCardInvoice(stripeSubscription)) pausePlanRenewals(client._id)
  else endPlanRenewals(client._id)
  const ending =
    status === 'canceled'
      ? { cancel_at_period_end: true, current_period_end, canceled_at }
      : // The plan never started, so it has no period. The stored date was the last time to pay.
        { cancel_at_period_end: false, current_period_end: undefined }
  changeSubscriptionData(client._id, { status, ended_at: at, ...ending })
}

function endAfterLastDayToPay(client: Client, subscription: CardSubscription, invoice: string, at: Date) {
  const { _id, paidUntil } = subscription
  const end = lastMomentToPay(subscription)
  if (end > now()) return setPeriodEnd(_id, paidUntil, end)
  endWithOpenInvoice(client, invoice, at)
}

/**
 * Ends a subscription whose last invoice is unpaid. Client and trainer get a mail that says for how many days the plan
 * continues if the client still pays.
 */
function endWithOpenInvoice(client: Client, invoice: string, at: Date) {
  const { stripeSubscription, cancel_at_period_end: isCanceled } = client.subscriptionData
  endSubscription(client, 'canceled', at)
  const subscription = db.CardSubscriptions.findOne(stripeSubscription!)!
  mailUnpaidEnd(invoice, daysLeft(db.Clients.findOne(client._id)!, subscription) ?? 0, !isCanceled)
}

const LONGEST_STOP = 100 * DAY

/**
 * Charges the next period or ends the subscription. Runs at the end of a paid period or, if the bank has refused a
 * payment, at the last time to pay.
 */
onDue<string>(KIND, (id, at) => {
  const subscription = db.CardSubscriptions.findOne(id)
  const client = clientOfSubscription(id)
  if (!subscription || !client) return
  const { status, planActive } = client.subscriptionData
  if (status === 'incomplete') return endSubscription(client, 'incomplete_expired', at)
  if (planActive === false) return waitForService(client._id, id)
  const unpaid = openCardInvoice(id)
  if (subscription.endsThen)
    return unpaid ? endWithOpenInvoice(client, unpaid._id, at) : endSubscription(client, 'canceled', at)
  if (unpaid) return endAfterLastDayToPay(client, subscription, unpaid._id, at)
  const { archivedAt } = client.subscriptionData
  if (archivedAt && archivedAt >= at && !isChargedBefore(archivedAt, at))
    return schedule({ kind: KIND, key: id, at: new Date(+archivedAt + 1), payload: id })
  // If the server was stopped for a long time, periods that ended more than 100 days ago are not charged.
  const longAgo = new Date(+now() - LONGEST_STOP)
  if (endOfNextPeriod(subscription) < longAgo)
    return setPeriodEnd(id, endOfNextPeriod({ ...subscription, paidUntil: longAgo }))
  const isPaid = chargeNextPeriod(id, 'Subscription update', at)
  changeSubscriptionData(client._id, { status: isPaid ? 'active' : 'past_due' })
  if (!isPaid) return
  unarchiveClient(client._id)
  givePaidContent(client._id, id, subscription.plan, at)
})
