import type { Client } from './contract/clients'
import type { Role } from './contract/core'
import type { Plan } from './contract/products'

type Subscription = Client['subscriptionData']

/** What stands in the place of a plan's name for guests, and for those who have not signed up yet. */
const WITHOUT_PLAN: readonly (string | undefined)[] = ['Invitado', 'Añadido', '', undefined]
const WITHOUT_SUBSCRIPTION: readonly (string | undefined)[] = [
  'activeGuest',
  'canceled',
  'incomplete_expired',
  undefined,
]

/** Has a subscription that runs, or that waits for a payment. */
export const holdsPlan = (subscription: Subscription, now = new Date()) => {
  const { plan_name, status, cancel_at_period_end: isEnding, current_period_end: end } = subscription
  const isOver = isEnding && end && end <= now
  return !WITHOUT_PLAN.includes(plan_name) && !WITHOUT_SUBSCRIPTION.includes(status) && !isOver
}

/** The route on which a client takes a plan: nobody ever pays two at a time, and a first payment that is owed comes first. */
export const takingPlan = (subscription: Subscription, now?: Date) =>
  holdsPlan(subscription, now) && subscription.status !== 'incomplete' ? 'changeSubscribe' : 'checkoutPay'

/** The plan that a client has, or had last. */
export const isPlanOf = ({ plan_id }: Subscription, { _id }: Pick<Plan, '_id'>) => _id === plan_id

/** Nobody takes it a second time. */
export const isPresentPlan = (subscription: Subscription, plan: Pick<Plan, '_id'>, now?: Date) =>
  holdsPlan(subscription, now) && isPlanOf(subscription, plan)

/** A plan that is for those alone to whom it is offered is offered by the owner. */
export const mayOffer = (role: Role | undefined, { visibleAllClients }: Plan) =>
  role === 'professional' || (role === 'collaborator' && visibleAllClients === true)

/**
 * As a client can take it: a trial comes once, and to nobody who was archived, and a first payment of its own comes once,
 * with the sessions that come only then. Whoever changes from another plan pays next when that one would have been paid.
 */
export function planForClient(plan: Plan, subscription?: Subscription): Plan {
  if (!subscription) return plan
  const { triedPlans, paidPlans, archived } = subscription
  const isWithoutTrial =
    archived || triedPlans?.includes(plan._id) || takingPlan(subscription) === 'changeSubscribe'
  return {
    ...plan,
    ...(isWithoutTrial && { trialPeriod: false }),
    ...(plan.firstMonthExtra &&
      paidPlans?.includes(plan._id) && {
        firstMonthExtra: undefined,
        automations: plan.automations?.filter(each => each.type !== 'sessionsBonus' || each.renew),
      }),
  }
}
