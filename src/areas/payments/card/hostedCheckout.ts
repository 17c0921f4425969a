import { settings } from '@/core/settings'
import { toast } from '@/kit/messages'
import { loadProvider } from './cardProvider'

/** Leaves for the provider's own page, where the purchase that the server has prepared is paid. */
export const openHostedCheckout = async (sessionId: string) => {
  if (!settings.stripe) return location.assign(`/express/checkout/${sessionId}`)
  await loadProvider()
  const { error } = await window.Stripe!(settings.stripe).redirectToCheckout({ sessionId })
  if (error) toast(error.message, { kind: 'error' })
}
