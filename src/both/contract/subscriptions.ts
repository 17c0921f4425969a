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
/** The provider's id of the payment account. The server ignores it, and uses the stored one. */
const account = text(100).nullish()

/** The planned start of a service that a client has paid for. `_id` is the id of the client. */
const serviceStart = z.object({
  _id: id,
  type: z.literal('initiateService'),
  status: z.literal('pending'),
  owner: id,
  payload: z.object({ clientId: id }),
  /** Midnight of the start day in UTC. But the service starts at midnight in the trainer's time zone. */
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
   * The client gets everything that the new plan includes at once, except its vouchers. Otherwise, everything comes
   * with the next payment.
   */
  isAtOnce: z.boolean(),
})
export type NextPayment = Shape<typeof nextPayment>
/** The next payment that the page has shown, in cents. If the payment is higher by now, the call throws. */
const shown = addedLater(z.int().nonnegative())

export const methods = {
  /** Returns whether the client can subscribe or change to a plan. */
  validSubscriptionPlansToCLient: method('client', [z.object({ clientId, productId: planId })], z.boolean()),

  /** Returns the next payment of a client who keeps the plan, or changes to another one. */
  returnNextPayment: method(['client', 'accessPlanAndProducts'], [clientId, planId.nullish()], nextPayment),
  /** Undoes the cancellation of a subscription. */
  stripeReactivateSubscription: method(
    ['client', 'accessPlanAndProducts'],
    [subscription, account, shown],
    done,
  ),
  /** Changes the client's plan. From now on, the client pays for the new plan. Its automations run. */
  stripeChangeToOtherSub: method(
    ['client', 'owner'],
    [clientId, subscription.nullish(), planId, shown],
    done,
  ),
  stripeChangeToGuest: method('owner', [clientId, subscription.nullish()], done),

  /** Returns whether the client gets the mail about the offer. */
  sendPlanToActiveGuest: method('owner', [clientId, planId], z.boolean()),
  /** Withdraws the offer of a plan. Older pages send the remaining offers instead. */
  updateOfferedPlans: method('owner', [planId.or(list(z.object({ plan: planId }), 1000)), clientId], done),

  stripeInitiateService: method('owner', [clientId, account], done),
  /** Remembers that the trainer wants to start these services later, so that the page does not ask again. */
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
          /** The text about what the client gets for paying today, by language. Only for unpaid invoices. */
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
  /** Cancels the unpaid invoices of a client whose plan has ended. */
  voidOpenInvoices: method('owner', [clientId], done),
  returnCurrentCoupon: method(['client', 'owner'], [subscription, account], discount.optional()),
  stripeUpdateCouponSubscription: method('owner', [subscription, text(50), account], done),
  stripeRemoveCouponSubscription: method('owner', [subscription, account], done),
}

export const publications = {
  /** The signed-in client's present or last plan, with the names of everything that it includes. */
  ownSubscriptionPlan: publication('client', [], ['SubscriptionPlans']),
  /** Clients who have paid and wait for their service, if something was just planned for them on this page. */
  servicesToBegin: publication('owner', [], ['Clients']),
}
