/** The status filters of the client list. */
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

/** The fields by which the client list can be sorted. */
export const ORDERS = [
  'personalData.name',
  'subscriptionData.plan_name',
  'createdAt',
  'subscriptionData.compliance.week',
  'subscriptionData.compliance.lastCalEventCompleted',
  'subscriptionData.unreadPurchases',
] as const
export type ClientOrder = (typeof ORDERS)[number]
