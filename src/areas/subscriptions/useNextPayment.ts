import { computed } from 'vue'
import type { Client } from '@/both/contract/clients'
import { callQuietly } from '@/core/connection'
import { changePlan } from './deeds'
import { useAnswer } from './useAnswer'

/** What the client pays next with another plan, as the server will charge it. */
export const useNextPayment = (client: () => Client | undefined, planId: () => string | undefined) => {
  const about = () => {
    const { stripeSubscription, status, current_period_end, cancel_at_period_end } =
      client()?.subscriptionData ?? {}
    const state = [stripeSubscription, status, current_period_end?.getTime(), cancel_at_period_end]
    return stripeSubscription && planId() && `${planId()} ${state.join(' ')}`
  }
  const { answer, load } = useAnswer(about, async () => {
    const plan = planId()
    return { plan, ...(await callQuietly('returnNextPayment', client()!._id, plan)) }
  })
  /** Until the answer is there, that of another plan is none. */
  const next = computed(() => (answer.value?.plan === planId() ? answer.value : undefined))
  /** When it is refused, another price may be due, which is then on show. */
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
