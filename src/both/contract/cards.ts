import { z } from 'zod'
import { TEST_CARD_NAMES } from '../testCards'
import { limited, method, text, type Shape } from './define'

/** The answer of the card provider once it has a card. One purchase can be paid with it. */
export const cardResult = z.object({ setupIntent: z.object({ id: text(100) }) })
export type CardResult = Shape<typeof cardResult>

export const methods = {
  /** Starts a payment on this account of the card provider. With the secret, the buyer's page can send a card. */
  createPaymentIntent: method(
    limited('noting', 'anyone'),
    [text(100)],
    z.object({ client_secret: z.string() }),
  ),
  /** Stands in for the card provider, to which the page sends real cards directly. */
  confirmTestCard: method(
    limited('noting', 'anyone'),
    [z.object({ client_secret: text(100), card: z.enum(TEST_CARD_NAMES) })],
    cardResult,
  ),
  /**
   * For a page that got no answer to a purchase. Returns the status of the purchase. Without a purchase, returns
   * undefined, and nothing can be bought with this card result any more.
   */
  settlePurchase: method(limited('trying', 'anyone'), [cardResult], z.string().optional()),
}
