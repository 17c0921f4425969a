import { callQuietly } from '@/core/connection'
import type { Subscription } from './states'
import { useAnswer } from './useAnswer'

/** The coupon that makes the next payment of a subscription lower. */
export const useDiscount = (subscription: () => Subscription | undefined) => {
  const id = () => subscription()?.stripeSubscription
  const payment = () => id() && `${id()} ${subscription()?.current_period_end}`
  return useAnswer(payment, () => callQuietly('returnCurrentCoupon', id()!, undefined))
}
