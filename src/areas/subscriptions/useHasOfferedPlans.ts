import { computed } from 'vue'
import type { Plan } from '@/both/contract/products'
import { isCurrentPlan } from '@/both/subscribeRules'
import { SubscriptionPlans } from '@/collections'
import { subscribe } from '@/core/connection'
import { client, user } from '@/core/whoAmI'

/**
 * Returns whether the signed-in client can choose a plan that a trainer has offered. False if none of the offered plans
 * is still sold, or if the client already has the offered plan.
 */
export const useHasOfferedPlans = () => {
  const isAwaited = computed(() => !!client.value?.subscriptionData.waitingForOfferedPlan)
  const offered = subscribe('subscriptionPlansOfferedPlans', () =>
    isAwaited.value && user.value ? [user.value._id] : undefined,
  )
  const isTaken = (plan: Plan) => isCurrentPlan(client.value!.subscriptionData, plan)
  return computed(
    () => isAwaited.value && (!offered.ready || !offered.find(SubscriptionPlans).every(isTaken)),
  )
}
