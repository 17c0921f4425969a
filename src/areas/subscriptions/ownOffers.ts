import { computed } from 'vue'
import type { Plan } from '@/both/contract/products'
import { isPresentPlan } from '@/both/takingPlan'
import { SubscriptionPlans } from '@/collections'
import { subscribe } from '@/core/connection'
import { client, user } from '@/core/whoAmI'

/** Whether a plan waits for the client who is signed in: what was offered may be off sale, or taken, by now. */
export const useOwnOffer = () => {
  const isAwaited = computed(() => !!client.value?.subscriptionData.waitingForOfferedPlan)
  const offered = subscribe('subscriptionPlansOfferedPlans', () =>
    isAwaited.value && user.value ? [user.value._id] : undefined,
  )
  const isTaken = (plan: Plan) => isPresentPlan(client.value!.subscriptionData, plan)
  return computed(
    () => isAwaited.value && (!offered.ready || !offered.find(SubscriptionPlans).every(isTaken)),
  )
}
