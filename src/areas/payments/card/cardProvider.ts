/** Loads the script of the card provider on first use, and opens the card form of the provider in a frame. */
import { settings } from '@/core/settings'
import type { CardInput } from './cardInput'

interface ProviderElement {
  mount(holder: HTMLElement): void
  on(event: 'change', listener: (change: { error?: { message: string } }) => void): void
  destroy(): void
}
type Details = { payment_method: { card: ProviderElement; billing_details: { name: string } } }
type Confirmation = ReturnType<CardInput['confirmCardSetup']>
interface Provider {
  elements(): { create(kind: 'card', options: object): ProviderElement }
  confirmCardSetup(clientSecret: string, details: Details): Confirmation
  redirectToCheckout(session: { sessionId: string }): Promise<{ error?: { message: string } }>
}
declare global {
  interface Window {
    Stripe?: (publishableKey: string, options?: { stripeAccount: string }) => Provider
  }
}

export interface HostedElement extends CardInput {
  destroy(): void
}

let loading: Promise<unknown> | undefined
export const loadProvider = () =>
  (loading ??= new Promise((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src: 'https://js.stripe.com/v3/' })
    script.onload = resolve
    script.onerror = () => {
      loading = undefined
      reject(new Error('The card provider could not be loaded'))
    }
    document.head.append(script)
  }))

/** Returns the colors of the page for the card form, which cannot use the styles of the page. */
const styleOf = (holder: HTMLElement) => {
  const styles = getComputedStyle(holder)
  const invalid = { color: styles.getPropertyValue('--error').trim() || '#b42318' }
  return { base: { color: styles.color, fontSize: '16px' }, invalid }
}

/**
 * Opens the card form inside `holder`. Calls `onError` whenever the input changes, with an empty text if there is no
 * error.
 */
export const openCardElement = async (
  stripeAccount: string,
  holder: HTMLElement,
  onError: (message: string) => void,
): Promise<HostedElement> => {
  await loadProvider()
  const provider = window.Stripe!(settings.stripe, { stripeAccount })
  const card = provider.elements().create('card', { style: styleOf(holder) })
  card.mount(holder)
  card.on('change', ({ error }) => onError(error?.message ?? ''))
  return {
    confirmCardSetup: (clientSecret, name) =>
      provider.confirmCardSetup(clientSecret, { payment_method: { card, billing_details: { name } } }),
    destroy: () => card.destroy(),
  }
}
