import { callQuietly } from '@/core/connection'
import type { Subscription } from './states'
import { useAnswer } from './useAnswer'

/** The coupon that makes the payments of a subscription lower now. */
export const useDiscount = (subscription: () => Subscription | undefined) => {
  const id = () => subscription()?.stripeSubscription
  return useAnswer(id, () => callQuietly('returnCurrentCoupon', id()!, undefined))
}
