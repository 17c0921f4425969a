import type { Client } from './contract/clients'

/** Whether the subscription will be renewed at the end of the current period. */
export const willRenew = ({ status, cancel_at_period_end }: Client['subscriptionData']) =>
  (status === 'active' || status === 'trialing') && !cancel_at_period_end

const RUNNING_STATUSES: readonly (string | undefined)[] = ['active', 'trialing', 'past_due', 'issue']
/**
 * Whether the plan is running at the given time. If a renewal was refused, the plan runs as long as the client can still
 * pay.
 */
export const isRunningAt = (data: Client['subscriptionData'], at: Date) => {
  const { status, cancel_at_period_end: isEnding, current_period_end: end } = data
  return RUNNING_STATUSES.includes(status) && !(isEnding && end && end <= at)
}

/**
 * Returns the end of the period that the client has paid, even if it is over. Undefined during a trial, and if the last
 * payment was refused: `current_period_end` is then the last time to pay.
 */
export const endOfPaidPeriod = ({ status, current_period_end: end }: Client['subscriptionData']) =>
  status === 'active' ? end : undefined

/** Returns the end of the paid period. Undefined if the client has not paid, or if the period is over. */
export const paidUntil = (data: Client['subscriptionData'], now: Date) => {
  const end = endOfPaidPeriod(data)
  return end && end > now ? end : undefined
}

export const willBeCharged = (data: Client['subscriptionData']) =>
  !!data.stripeSubscription && willRenew(data)

/** Whether the client has paid, but the service has not started yet. */
export const waitsForService = ({
  status,
  planActive,
}: Pick<Client['subscriptionData'], 'status' | 'planActive'>) => status === 'active' && planActive === false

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
export const nextChargeAt = (data: Client['subscriptionData'], now: Date) => {
  const { archivedAt, current_period_end: end } = data
  const isPrevented = archivedAt && archivedAt > now && end && !isChargedBefore(archivedAt, end)
  return willRenew(data) && !isPrevented ? end : undefined
}
/**
 * Whether archiving a client ends the paid period early. A period that ends on the day of the archiving is complete.
 */
export const endsPeriodEarly = (archivedAt: Date, end: Date) => +archivedAt < +end - HALF_DAY

/** Whether the client would lose paid time if the plan ended now. */
export const hasTimeLeft = (data: Client['subscriptionData'], now: Date) =>
  willRenew(data) || waitsForService(data) || !!paidUntil(data, now)
