import type { CardResult } from '@/both/contract/cards'

/** As the provider tells it, in the buyer's language. */
interface CardRefusal {
  error: { message: string }
}

/** Whatever takes a card hands it to the provider itself, for the payment that the secret stands for. */
export interface CardInput {
  confirmCardSetup(clientSecret: string, name: string): Promise<CardResult | CardRefusal>
}
