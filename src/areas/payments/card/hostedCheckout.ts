import { settings } from '@/core/settings'
import { toast } from '@/kit/messages'
import { loadProvider } from './cardProvider'

/** Opens the payment page of the card provider for a purchase that the server has prepared. */
export const openHostedCheckout = async (sessionId: string) => {
  if (!settings.stripe) return location.assign(`/express/checkout/${sessionId}`)
  await loadProvider()
  const { error } = await window.Stripe!(settings.stripe).redirectToCheckout({ sessionId })
  if (error) toast(error.message, { kind: 'error' })
}
