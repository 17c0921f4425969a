import { openHostedCheckout } from '@/areas/payments'
import { call } from '@/core/connection'

/** Opens the payment page for a course, by its id, or for the pack of all courses. */
export const buy = async (wanted: string) =>
  openHostedCheckout(await call('createCheckoutSessionAcademy', wanted))
