import { callQuietly } from '@/core/connection'
import type { Subscription } from './states'
import { useServerData } from './useServerData'

/** Loads the coupon that applies to the next payment of a subscription. */
export const useDiscount = (subscription: () => Subscription | undefined) => {
  const id = () => subscription()?.stripeSubscription
  const payment = () => {
    const { current_period_end, cancel_at_period_end } = subscription() ?? {}
    return id() && `${id()} ${current_period_end} ${cancel_at_period_end}`
  }
  return useServerData(payment, () => callQuietly('returnCurrentCoupon', id()!, undefined))
}
