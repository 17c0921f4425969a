/**
 * The states of a client's subscription to a plan. They are stored in several fields of `subscriptionData`, which
 * other programs read, too. Use the functions below instead of single fields: `current_period_end`, for example, is the
 * end of the paid period or, after a refused payment, the last time to pay.
 *
 * The status does not tell everything about a plan:
 * - The client has canceled it, but it runs until its period ends or, if this period was not paid, until the last day
 *   to pay: `willRenew` returns false.
 * - The client has paid, but the trainer has not started the service: `waitsForService`.
 * - The plan was changed: `plan_id` is the new plan at once, and the next payment is the first for the new plan.
 * - The last payment was fully refunded, but the plan continues: `isPaidBack` in `CardSubscriptions`.
 * - The client is archived (`archived`), and has no access even if the plan still runs.
 * - The team will archive the client on a later day (`archivedAt`). From that day on, nothing is charged: see
 *   `nextChargeAt`.
 * - The trainer has offered other plans: `offeredPlans`.
 */
import type { Client } from './contract/clients'

type Subscription = Client['subscriptionData']

/**
 * What a status means for the client:
 * - none: the client has no plan, and can buy one.
 * - running: nothing has to be paid now. The client can change the plan.
 * - unpaid: the bank has refused a payment. The client gets or keeps the plan by paying the open invoice.
 * - ended: the client can buy a plan again. If the last period was used but not paid, its invoice stays open.
 */
type Stage = 'none' | 'running' | 'unpaid' | 'ended'

/** The stage of each status. The comments say which status comes next. */
const STAGES: { readonly [Status in NonNullable<Subscription['status']>]: Stage } = {
  // The client buys a plan: `trialing` or `active`, or `incomplete` if the card fails.
  activeGuest: 'none',
  // The trial ends: `active`, or `past_due` if the card fails, or `canceled` if the plan was canceled.
  trialing: 'running',
  // The period ends: the same as after a trial. Before the service has started, the period does not end.
  active: 'running',
  // The client pays within a day: `active`. Otherwise, or if the plan is canceled or changed: `incomplete_expired`.
  incomplete: 'unpaid',
  // The client pays within seven days, or the trainer voids the invoice: `active`. Otherwise: `canceled`.
  past_due: 'unpaid',
  // The same as `past_due`. This server does not set it.
  issue: 'unpaid',
  // The client pays the open invoice, and days of its period are left: `active` for as many days.
  canceled: 'ended',
  // The plan has never begun, and its invoice is void.
  incomplete_expired: 'ended',
}
const stageOf = ({ status }: Subscription) => (status ? STAGES[status] : 'none')

/** Whether the client must pay an open invoice to keep the plan. */
export const isUnpaid = (data: Subscription) => stageOf(data) === 'unpaid'

export const hasEnded = (data: Subscription) => stageOf(data) === 'ended'

/** Whether the plan has not begun, because the bank has refused the first payment. */
export const hasNeverPaid = ({ status }: Subscription) =>
  status === 'incomplete' || status === 'incomplete_expired'

/**
 * Whether the plan has ended, and the trainer cannot charge the client for another one. Includes plans that the client
 * has canceled before the first payment: their status is `incomplete_expired`, and `canceled_at` is set.
 */
export const isCanceled = ({ status, canceled_at }: Subscription) =>
  status === 'canceled' || (status === 'incomplete_expired' && !!canceled_at)

/**
 * Whether the trainer can void the open invoice. A plan that has not ended then continues, as if the client had paid.
 * So a plan that has not begun, or whose client is archived, has to be canceled instead.
 */
export const isVoidable = (data: Subscription) => !isUnpaid(data) || (!hasNeverPaid(data) && !data.archived)

/**
 * Returns the last day on which the client can pay a refused renewal before the plan ends. The stored day remains after
 * the payment.
 */
export const lastDayToPayOf = ({ status, lastDayToPay }: Subscription) =>
  status === 'past_due' ? lastDayToPay : undefined

/** The values that are stored instead of the name of a plan, for guests and for clients who have not signed up yet. */
const WITHOUT_PLAN: readonly (string | undefined)[] = ['Invitado', 'Añadido', '', undefined]

const isOverAt = ({ cancel_at_period_end: isEnding, current_period_end: end }: Subscription, at: Date) =>
  !!isEnding && !!end && end <= at

/** Whether the client has a plan, even if its first payment is still open. Such a client cannot buy a second plan. */
export const hasSubscription = (data: Subscription, now = new Date()) =>
  !WITHOUT_PLAN.includes(data.plan_name) &&
  stageOf(data) !== 'none' &&
  !hasEnded(data) &&
  !isOverAt(data, now)

/**
 * Whether the plan is running at the given time. If a renewal was refused, the plan runs as long as the client can
 * still pay.
 */
export const isRunningAt = (data: Subscription, at: Date) =>
  (stageOf(data) === 'running' || isUnpaid(data)) && !hasNeverPaid(data) && !isOverAt(data, at)

/** Whether the subscription will be renewed at the end of the current period. */
export const willRenew = (data: Subscription) => stageOf(data) === 'running' && !data.cancel_at_period_end

/**
 * Returns the end of the period that the client has paid, even if it is over. Undefined during a trial, and if the last
 * payment was refused: `current_period_end` is then the last time to pay.
 */
export const endOfPaidPeriod = ({ status, current_period_end: end }: Subscription) =>
  status === 'active' ? end : undefined

/** Returns the end of the paid period. Undefined if the client has not paid, or if the period is over. */
export const paidUntil = (data: Subscription, now: Date) => {
  const end = endOfPaidPeriod(data)
  return end && end > now ? end : undefined
}

export const willBeCharged = (data: Subscription) => !!data.stripeSubscription && willRenew(data)

/** Whether the client has paid, but the service has not started yet. */
export const waitsForService = ({ status, planActive }: Pick<Subscription, 'status' | 'planActive'>) =>
  status === 'active' && planActive === false

const HALF_DAY = 12 * 3_600_000
/**
 * Whether a payment is due before the client is archived. Clients are archived at noon, and nothing is charged on that
 * day, not even in the morning.
 */
export const isChargedBefore = (archivedAt: Date, nextCharge: Date) => +nextCharge < +archivedAt - HALF_DAY
/**
 * Returns when the next payment is charged. Undefined if the subscription is not renewed, if the team will archive the
 * client before the payment, or if the service has not started yet.
 */
export const nextChargeAt = (data: Subscription, now: Date) => {
  const { archivedAt, current_period_end: end } = data
  const isPrevented = archivedAt && archivedAt > now && end && !isChargedBefore(archivedAt, end)
  return willRenew(data) && !isPrevented ? end : undefined
}
/**
 * Whether archiving a client ends the paid period early. A period that ends on the day of the archiving is complete.
 */
export const endsPeriodEarly = (archivedAt: Date, end: Date) => +archivedAt < +end - HALF_DAY

/** Whether the client would lose paid time if the plan ended now. */
export const hasTimeLeft = (data: Subscription, now: Date) =>
  willRenew(data) || waitsForService(data) || !!paidUntil(data, now)
