import { z } from 'zod'
import { signUpAnswers } from '../signUp'
import { cardResult } from './cards'
import { added, done, id, idOf, limited, list, method, publication, text, type Shape } from './define'
import { LONGEST_LIST } from './lists'
import { couponShape } from './products'

/** How many products a list shows. */
const limit = added(z.int().min(1).max(10_000), LONGEST_LIST)
/** What the buyer types. */
const couponCode = text(50)
const answers = signUpAnswers.nullish()
/** As they were on show, in cents and one after the other; the last goes on. */
const payments = list(z.int().nonnegative(), 200)

const openInvoice = z.object({
  url: z.string(),
  /** Of the plan. */
  name: z.string(),
  /** In cents. */
  total: z.number(),
  currency: z.string(),
})
export type OpenInvoice = Shape<typeof openInvoice>

// Of what the page sends, only the ids of product, professional and coupon count. Whoever would pay more than was on show is
// refused, and reads the price anew.
export const methods = {
  /** A coupon of the business with this payment account, while it can be used. */
  checkStripePromoCode: method(limited('trying', 'anyone'), [couponCode, text(100)], couponShape),
  /**
   * A client takes a plan, or a visitor who becomes one by these answers. Gives the subscription's status:
   * "active" and "trialing" have succeeded.
   */
  createSubscriptionIntent: method(
    limited('trying', 'anyone'),
    [z.object({ _id: id }), id, answers, cardResult, couponCode.nullish(), added(payments)],
    z.string(),
  ),
  /** The same for an add-on, with the price that was on show; gives "paid", or what became of the invoice. */
  createInvoiceAddonIntent: method(
    limited('trying', 'anyone'),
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
  /** Where the client who asks, or the buyer with this card, can pay what has not been paid. */
  openInvoiceOfPurchase: method(
    limited('trying', 'anyone'),
    [id, cardResult.nullish()],
    openInvoice.optional(),
  ),
  /** Notes why a lead could not pay. */
  updateStatusPaymentLeads: method(
    limited('noting', 'anyone'),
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
