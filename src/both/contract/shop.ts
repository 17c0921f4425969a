import { z } from 'zod'
import { signUpAnswers } from '../signUp'
import { cardResult } from './cards'
import { addedLater, done, id, idOf, limited, list, method, publication, text, type Shape } from './define'
import { LONGEST_LIST } from './lists'
import { couponShape } from './products'

/** The maximum number of products. */
const limit = addedLater(z.int().min(1).max(10_000), LONGEST_LIST)
/** The code that the buyer types. */
const couponCode = text(50)
const answers = signUpAnswers.nullish()
/**
 * The prices of the first payments, in cents, as the page has shown them. All later payments have the last price of the
 * list.
 */
const payments = list(z.int().nonnegative(), 200)

const openInvoice = z.object({
  url: z.string(),
  /** The name of the plan or add-on. */
  name: z.string(),
  /** In cents. */
  total: z.number(),
  currency: z.string(),
})
export type OpenInvoice = Shape<typeof openInvoice>

// Of the product, the professional and the coupon, the server only reads the ids. If the price is higher than the page
// has shown, the call throws, and the page shows the new price.
export const methods = {
  /**
   * Returns a coupon. Arguments: its code, and the payment account of the business. Throws if the coupon cannot be
   * used.
   */
  checkStripePromoCode: method(limited('guessable', 'anyone'), [couponCode, text(100)], couponShape),
  /**
   * Buys a plan for the signed-in client. If the buyer is a visitor, first creates a client from the answers. Returns
   * the status of the subscription: "active" and "trialing" are a success.
   */
  createSubscriptionIntent: method(
    limited('guessable', 'anyone'),
    [z.object({ _id: id }), id, answers, cardResult, couponCode.nullish(), addedLater(payments)],
    z.string(),
  ),
  /**
   * Buys an add-on for the signed-in client, or for a visitor. The fifth argument is the price that the page has shown.
   * Returns "paid", or "void" if the payment has failed.
   */
  createInvoiceAddonIntent: method(
    limited('guessable', 'anyone'),
    [
      z.object({ _id: id }),
      id,
      cardResult,
      z.object({ id: couponCode }).nullish(),
      text(20).nullish(),
      answers,
    ],
    z.string(),
  ),
  /** Returns the unpaid invoice of the signed-in client, or of the buyer with this card, if there is one. */
  openInvoiceOfPurchase: method(
    limited('guessable', 'anyone'),
    [id, cardResult.nullish()],
    openInvoice.optional(),
  ),
  /** Stores why the payment of a lead has failed. Leads are people who began to sign up. */
  updateStatusPaymentLeads: method(
    limited('formSteps', 'anyone'),
    [z.object({ _email: text(320), result: z.object({ error: z.object({ message: text(1000) }) }) })],
    done,
  ),
}

export const publications = {
  allActivePlansForClient: publication(
    'client',
    [idOf('Users'), limit],
    ['SubscriptionPlans'],
    ['activePlansForClientAllCount'],
  ),
  allActiveAddonsForClientStatic: publication(
    'client',
    [limit],
    ['Addons'],
    ['activeAddonsForClientAllCount'],
  ),
  subscriptionPlansOfferedPlans: publication('client', [idOf('Users')], ['SubscriptionPlans']),
}
