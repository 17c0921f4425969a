import type { Client } from '@/both/contract/clients'

type Subscription = Client['subscriptionData']

/** What a guest has not; the invoices stay where the customer is known. */
const OF_A_PLAN = [
  ...['plan_id', 'plan_description', 'plan_price', 'plan_currency', 'plan_frecuency', 'plan_extra', 'coupon'],
  ...[
    'planActive',
    'planActiveDate',
    'start_date',
    'stripeSubscription',
    'current_period_end',
    'lastDayToPay',
  ],
  ...['cancel_at_period_end', 'canceled_at', 'canceledBy', 'ended_at'],
] as (keyof Subscription)[]

export const forgetPlan = (subscription: Subscription) => {
  for (const field of OF_A_PLAN) delete subscription[field]
}

/** All that a client's document tells of a plan, to be told again. */
export const planDataOf = (subscription: Subscription): Partial<Subscription> =>
  Object.fromEntries(
    [...OF_A_PLAN, 'plan_name' as const, 'status' as const].map(field => [field, subscription[field]]),
  )
