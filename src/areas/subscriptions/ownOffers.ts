import { computed } from 'vue'
import { SubscriptionPlans } from '@/collections'
import { subscribe } from '@/core/connection'
import { client, user } from '@/core/whoAmI'

/** Whether a plan waits for the client who is signed in: what was offered may be off sale by now. */
export const useOwnOffer = () => {
  const isAwaited = computed(() => !!client.value?.subscriptionData.waitingForOfferedPlan)
  const offered = subscribe('subscriptionPlansOfferedPlans', () =>
    isAwaited.value && user.value ? [user.value._id] : undefined,
  )
  return computed(() => isAwaited.value && !(offered.ready && !offered.find(SubscriptionPlans).length))
}
