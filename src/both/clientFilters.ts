/** What the client list can be narrowed to, by the names that the filter's boxes carry. */
export const STATUS_FILTERS = [
  'active',
  'pending',
  'activeGuest',
  'waitingForOfferedPlan',
  'pendingActivation',
  'canceled',
  'incomplete',
  'issue',
  'past_due',
] as const
export type StatusFilter = (typeof STATUS_FILTERS)[number]

/** What the client list can be ordered by. */
export const ORDERS = [
  'personalData.name',
  'subscriptionData.plan_name',
  'createdAt',
  'subscriptionData.compliance.week',
  'subscriptionData.compliance.lastCalEventCompleted',
  'subscriptionData.unreadPurchases',
] as const
export type ClientOrder = (typeof ORDERS)[number]
