import type { CardResult } from '@/both/contract/cards'

/** The error message of the provider, in the buyer's language. */
interface CardRefusal {
  error: { message: string }
}

/**
 * The method that every card form exposes. `confirmCardSetup` sends the card directly to the card provider.
 * `clientSecret` identifies the payment, and `name` is the name on the card.
 */
export interface CardInput {
  confirmCardSetup(clientSecret: string, name: string): Promise<CardResult | CardRefusal>
}
