import { openHostedCheckout } from '@/areas/payments'
import { call } from '@/core/connection'

/** Opens the payment page for a course, or for the bundle of all courses: its id is `ALL_COURSES`. */
export const buy = async (courseId: string) =>
  openHostedCheckout(await call('createCheckoutSessionAcademy', courseId))
