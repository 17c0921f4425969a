import { z } from 'zod'
import { TEST_CARD_NAMES } from '../testCards'
import { limited, method, text, type Shape } from './define'

/** What the provider answers once it has taken note of a card: with it something can be bought once. */
export const cardResult = z.object({ setupIntent: z.object({ id: text(100) }) })
export type CardResult = Shape<typeof cardResult>

export const methods = {
  /** Begins a payment on this account of the provider's: the secret lets the buyer's page hand over a card. */
  createPaymentIntent: method(
    limited('noting', 'anyone'),
    [text(100)],
    z.object({ client_secret: z.string() }),
  ),
  /** Stands in for the provider, to whom the page else hands the card itself. */
  confirmTestCard: method(
    limited('noting', 'anyone'),
    [z.object({ client_secret: text(100), card: z.enum(TEST_CARD_NAMES) })],
    cardResult,
  ),
  /**
   * For a page that never learned what became of a purchase: what the buyer would have been told, or nothing, and then
   * nothing can be bought with this card any more.
   */
  settlePurchase: method(limited('trying', 'anyone'), [cardResult], z.string().optional()),
}
