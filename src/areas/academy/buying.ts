import { openHostedCheckout } from '@/areas/payments'
import { call } from '@/core/connection'

/** Opens the payment page for a course. With `ALL_COURSES`, the user buys the bundle of all courses. */
export const buy = async (courseId: string) =>
  openHostedCheckout(await call('createCheckoutSessionAcademy', courseId))
