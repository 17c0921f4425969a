import { computed } from 'vue'
import type { Plan } from '@/both/contract/products'
import { isCurrentPlan } from '@/both/subscribeRules'
import { SubscriptionPlans } from '@/collections'
import { subscribe } from '@/core/connection'
import { client, user } from '@/core/whoAmI'

/**
 * Whether the signed-in client has offered plans to choose from. Plans that are no longer sold, or that the client
 * already has, do not count.
 */
export const useOwnOffer = () => {
  const isAwaited = computed(() => !!client.value?.subscriptionData.waitingForOfferedPlan)
  const offered = subscribe('subscriptionPlansOfferedPlans', () =>
    isAwaited.value && user.value ? [user.value._id] : undefined,
  )
  const isTaken = (plan: Plan) => isCurrentPlan(client.value!.subscriptionData, plan)
  return computed(
    () => isAwaited.value && (!offered.ready || !offered.find(SubscriptionPlans).every(isTaken)),
  )
}
