import { computed } from 'vue'
import type { Client } from '@/both/contract/clients'
import { callQuietly } from '@/core/connection'
import { changePlan } from './changeSubscription'
import { useServerData } from './useServerData'

/**
 * Loads what the client will pay after a change to the plan `planId`. The returned function `change` changes the plan.
 */
export const useNextPayment = (client: () => Client | undefined, planId: () => string | undefined) => {
  const about = () => {
    const { stripeSubscription, status, current_period_end, cancel_at_period_end } =
      client()?.subscriptionData ?? {}
    const state = [stripeSubscription, status, current_period_end?.getTime(), cancel_at_period_end]
    return stripeSubscription && planId() && `${planId()} ${state.join(' ')}`
  }
  const { answer, load } = useServerData(about, async () => {
    const plan = planId()
    return { plan, ...(await callQuietly('returnNextPayment', client()!._id, plan)) }
  })
  /** The next payment. Undefined until it is loaded for the selected plan. */
  const next = computed(() => (answer.value?.plan === planId() ? answer.value : undefined))
  /** Changes the plan. After an error, loads the price again, because it may have changed. */
  const change = async () => {
    try {
      await changePlan(client()!, planId()!, next.value!)
    } catch (error) {
      await load()
      throw error
    }
  }
  return { next, change }
}
