import type { Client } from '@/both/contract/clients'

type Subscription = Client['subscriptionData']

/**
 * The fields that are deleted when a client loses the plan, for example by becoming a guest. `stripeCustomer` stays,
 * because the client's invoices are found by it.
 */
const PLAN_FIELDS = [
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

export const deletePlanData = (subscription: Subscription) => {
  for (const field of PLAN_FIELDS) delete subscription[field]
}

/** Returns all fields about the client's plan, so that a late payment can restore them. */
export const planDataOf = (subscription: Subscription): Partial<Subscription> =>
  Object.fromEntries(
    [...PLAN_FIELDS, 'plan_name' as const, 'status' as const].map(field => [field, subscription[field]]),
  )
