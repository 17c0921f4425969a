import { z } from 'zod'
import { TEST_CARD_NAMES } from '../testCards'
import { limited, method, text, type Shape } from './define'

/** The response of the card provider to the data of a card. It can be used to pay for one purchase. */
export const cardResult = z.object({ setupIntent: z.object({ id: text(100) }) })
export type CardResult = Shape<typeof cardResult>

export const methods = {
  /**
   * Starts a payment on this account of the card provider. Returns a secret, with which the buyer's page can send the
   * data of a card.
   */
  createPaymentIntent: method(
    limited('formSteps', 'anyone'),
    [text(100)],
    z.object({ client_secret: z.string() }),
  ),
  /** Replaces the card provider for test cards. The page sends the data of real cards directly to the provider. */
  confirmTestCard: method(
    limited('formSteps', 'anyone'),
    [z.object({ client_secret: text(100), card: z.enum(TEST_CARD_NAMES) })],
    cardResult,
  ),
  /**
   * For a page that got no response to a purchase. Returns the status of the purchase. If there was none, returns
   * undefined, and the card result can no longer be used.
   */
  settlePurchase: method(limited('guessable', 'anyone'), [cardResult], z.string().optional()),
}
