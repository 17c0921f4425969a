import { z } from 'zod'
import { TEST_CARD_NAMES } from '../testCards'
import { limited, method, text, type Shape } from './define'

/** The response of the card provider after the buyer has entered a card. Each response can pay for one purchase. */
export const cardResult = z.object({ setupIntent: z.object({ id: text(100) }) })
export type CardResult = Shape<typeof cardResult>

export const methods = {
  /**
   * Starts a purchase by card. The argument is the seller's payment account. Returns a secret with which the page sends
   * the data of the card to the card provider.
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
   * Call this method if a purchase got no response. Returns the status of the purchase. If nothing was bought, returns
   * undefined, and this card result can no longer pay.
   */
  settlePurchase: method(limited('guessable', 'anyone'), [cardResult], z.string().optional()),
}
