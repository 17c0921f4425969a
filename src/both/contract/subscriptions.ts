import { z } from 'zod'
import { language } from './core'
import {
  addedLater,
  done,
  id,
  idOf,
  keyOf,
  list,
  method,
  moment,
  publication,
  text,
  type Shape,
} from './define'
import { couponShape } from './products'

const clientId = idOf('Clients')
const planId = idOf('SubscriptionPlans')
/** The card provider's id of a client's subscription. */
const subscription = keyOf('Clients', 'subscriptionData.stripeSubscription', 100)
/** The card provider's id of a client. */
const customer = keyOf('Clients', 'subscriptionData.stripeCustomer', 100)
/** The card provider's id of the payment account. The server ignores this argument, and uses the stored id. */
const account = text(100).nullish()

/** The planned start of a service that a client has paid for. `_id` is the id of the client. */
const serviceStart = z.object({
  _id: id,
  type: z.literal('initiateService'),
  status: z.literal('pending'),
  owner: id,
  payload: z.object({ clientId: id }),
  /** The start day, as midnight in UTC. The service itself starts at midnight in the trainer's time zone. */
  date: moment,
})
export type ServiceStart = Shape<typeof serviceStart>

/** A coupon that is applied to a subscription. The times are in seconds since 1970. */
const discount = z.object({ coupon: couponShape, start: z.number(), end: z.number().optional() })

/** The next payment of a client. See `returnNextPayment`. */
const nextPayment = z.object({
  cents: z.number(),
  currency: z.string(),
  /** The code of a coupon that no longer lowers the price. */
  lostCoupon: z.string().optional(),
  /**
   * For a change to another plan: whether the client gets the content of the new plan at once. Otherwise, the client
   * gets the content with the next payment. Vouchers always come with the next payment.
   */
  isAtOnce: z.boolean(),
  /** Whether the client has had the new plan before, and does not get its messages, forms and programs again. */
  isReturn: z.boolean(),
})
export type NextPayment = Shape<typeof nextPayment>
/** The price of the next payment that the page has shown, in cents. The call throws if the price is higher now. */
const shown = addedLater(z.int().nonnegative())

export const methods = {
  /** Returns whether the client can subscribe or change to a plan. */
  validSubscriptionPlansToCLient: method('client', [z.object({ clientId, productId: planId })], z.boolean()),

  /**
   * Returns what the client pays next. With the id of a plan: what the client would pay after a change to this plan.
   */
  returnNextPayment: method(['client', 'accessPlanAndProducts'], [clientId, planId.nullish()], nextPayment),
  /** Undoes the cancellation of a subscription. */
  stripeReactivateSubscription: method(
    ['client', 'accessPlanAndProducts'],
    [subscription, account, shown],
    done,
  ),
  /** Changes the client's plan. The next payment is the first one for the new plan. */
  stripeChangeToOtherSub: method(
    ['client', 'owner'],
    [clientId, subscription.nullish(), planId, shown],
    done,
  ),
  stripeChangeToGuest: method('owner', [clientId, subscription.nullish()], done),

  /** Offers a plan to a client. Returns whether the client gets a mail about the offer. */
  sendPlanToActiveGuest: method('owner', [clientId, planId], z.boolean()),
  /** Withdraws the offer of a plan. Pages of older versions send the remaining offers instead. */
  updateOfferedPlans: method('owner', [planId.or(list(z.object({ plan: planId }), 1000)), clientId], done),

  stripeInitiateService: method('owner', [clientId, account], done),
  /**
   * Stores that the trainer does not want to start the services of these clients yet. The page then stops asking
   * whether to start them.
   */
  leaveServicesWaiting: method('owner', [list(clientId, 1000)], done),
  getAutomationStartDate: method('owner', [z.object({ clientId })], serviceStart.optional()),
  insertStartPlanSchedule: method(
    'owner',
    [z.object({ clientInfo: z.object({ _id: clientId }), newStartDate: moment })],
    serviceStart,
  ),
  updateStartPlanSchedule: method(
    'owner',
    [z.object({ scheduleId: clientId, newStartDate: moment }), addedLater(moment)],
    serviceStart,
  ),

  /** Returns the invoices of a client: first the unpaid ones, then the newest. */
  returnHostedInvoiceUrl: method(
    ['client', 'team'],
    [customer, account],
    z.object({
      data: z.array(
        z.object({
          hosted_invoice_url: z.string(),
          payment_intent: z.string(),
          /**
           * What the client gets for paying the invoice today, as a text in each language. Only for unpaid invoices.
           */
          brings: z.record(language, z.string()).optional(),
        }),
      ),
    }),
  ),
  /** Returns why a payment has not arrived, or an empty text if it has. */
  returnStatusPaymentItent: method(
    ['client', 'team'],
    [text(100), account],
    z.enum(['', 'declined', 'processing']),
  ),
  /**
   * Cancels the unpaid invoices of a client. A plan that still runs continues as if the client had paid by card.
   * `continues`: whether the page has announced this. If the plan has ended since, the call is refused.
   */
  voidOpenInvoices: method('owner', [clientId, addedLater(z.boolean())], done),
  returnCurrentCoupon: method(['client', 'owner'], [subscription, account], discount.optional()),
  stripeUpdateCouponSubscription: method('owner', [subscription, text(50), account], done),
  stripeRemoveCouponSubscription: method('owner', [subscription, account], done),
}

export const publications = {
  /** The signed-in client's present or last plan, with the names of everything that it includes. */
  ownSubscriptionPlan: publication('client', [], ['SubscriptionPlans']),
  /**
   * Clients for whom the caller has just planned something in this browser window, although their paid service has not
   * started. The page asks whether to start the service.
   */
  servicesToBegin: publication('owner', [], ['Clients']),
}
