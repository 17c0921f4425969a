import { computed } from 'vue'
import type { Client } from '@/both/contract/clients'
import { callQuietly } from '@/core/connection'
import { changePlan } from './changeSubscription'
import { useServerData } from './useServerData'

/** Loads the next payment of a client who changes to the plan `planId`. `change` makes the change. */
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
  /** Undefined until the price of the selected plan is loaded. */
  const next = computed(() => (answer.value?.plan === planId() ? answer.value : undefined))
  /** If the server refuses the change, the price may have changed, so the price is loaded again. */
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
