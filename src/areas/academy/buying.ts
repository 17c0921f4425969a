import { openHostedCheckout } from '@/areas/payments'
import { call } from '@/core/connection'

/** Of a course by its id, or of all courses. */
export const buy = async (wanted: string) =>
  openHostedCheckout(await call('createCheckoutSessionAcademy', wanted))
