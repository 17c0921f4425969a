import { hasNeverPaid, hasSubscription } from './clientSubscription'
import type { Client } from './contract/clients'
import type { Role } from './contract/core'
import type { Plan } from './contract/products'

type Subscription = Client['subscriptionData']

/**
 * Returns the route on which a client subscribes to a plan or, with a current subscription, changes to another plan.
 */
export const subscribeRoute = (subscription: Subscription, now?: Date) =>
  hasSubscription(subscription, now) && !hasNeverPaid(subscription) ? 'changeSubscribe' : 'checkoutPay'

/** Whether the plan is the client's current or last one. */
export const isPlanOf = ({ plan_id }: Subscription, { _id }: Pick<Plan, '_id'>) => _id === plan_id

/** Whether the plan is the client's current one, which cannot be chosen again. */
export const isCurrentPlan = (subscription: Subscription, plan: Pick<Plan, '_id'>, now?: Date) =>
  hasSubscription(subscription, now) && isPlanOf(subscription, plan)

/**
 * Whether a user may offer a plan to a client. The owner may offer all plans. Collaborators may only offer plans that
 * all clients can see.
 */
export const mayOffer = (role: Role | undefined, { visibleAllClients }: Plan) =>
  role === 'professional' || (role === 'collaborator' && visibleAllClients === true)

/**
 * Returns the plan as this client can buy it. The plan has no trial if the client has already used the trial, is
 * archived, or changes from another plan. If the client has paid for this plan before, the special first payment and
 * its voucher are removed.
 */
export function planForClient(plan: Plan, subscription?: Subscription): Plan {
  if (!subscription) return plan
  const { triedPlans, paidPlans, archived } = subscription
  const isWithoutTrial =
    archived || triedPlans?.includes(plan._id) || subscribeRoute(subscription) === 'changeSubscribe'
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
