import type { CardResult } from '@/both/contract/cards'

/** The error message of the provider, in the buyer's language. */
interface CardRefusal {
  error: { message: string }
}

/**
 * Implemented by every card form. It sends the card directly to the provider. `clientSecret` identifies the payment.
 */
export interface CardInput {
  confirmCardSetup(clientSecret: string, name: string): Promise<CardResult | CardRefusal>
}
