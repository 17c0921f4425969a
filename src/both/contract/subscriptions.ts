import { z } from 'zod'
import { language } from './core'
import { added, done, id, idOf, keyOf, list, method, moment, publication, text, type Shape } from './define'
import { couponShape } from './products'

const clientId = idOf('Clients')
const planId = idOf('SubscriptionPlans')
/** The provider's ids of a client's subscription and customer. */
const subscription = keyOf('Clients', 'subscriptionData.stripeSubscription', 100)
const customer = keyOf('Clients', 'subscriptionData.stripeCustomer', 100)
/** The provider's id of the payment account. The server goes by the one it has stored. */
const account = text(100).nullish()

/** When a client's paid service begins by itself. There is one for each client, by whose id it goes. */
const serviceStart = z.object({
  _id: id,
  type: z.literal('initiateService'),
  status: z.literal('pending'),
  owner: id,
  payload: z.object({ clientId: id }),
  /** Midnight in Greenwich of its day, which begins where the trainer is. */
  date: moment,
})
export type ServiceStart = Shape<typeof serviceStart>

/** A coupon as it stands on a subscription; in seconds. */
const discount = z.object({ coupon: couponShape, start: z.number(), end: z.number().optional() })

/** What somebody pays next, with the present plan or another one. */
const nextPayment = z.object({
  cents: z.number(),
  currency: z.string(),
  /** A coupon that would have made it lower, and does not hold any more. */
  lostCoupon: z.string().optional(),
  /** All that another plan brings, but its packs, comes with the change, and not with the payment. */
  isAtOnce: z.boolean(),
})
export type NextPayment = Shape<typeof nextPayment>
/** In cents: the next payment as it was on show. */
const shown = added(z.int().nonnegative())

export const methods = {
  /** Whether a client can take a plan; on which way tells `takingPlan`. */
  validSubscriptionPlansToCLient: method('client', [z.object({ clientId, productId: planId })], z.boolean()),

  /** Of a client who goes on with the plan, or changes to another one. */
  returnNextPayment: method(['client', 'accessPlanAndProducts'], [clientId, planId.nullish()], nextPayment),
  /** Takes a cancellation back. */
  stripeReactivateSubscription: method(
    ['client', 'accessPlanAndProducts'],
    [subscription, account, shown],
    done,
  ),
  /** From now on the client pays for another plan, whose automations run. */
  stripeChangeToOtherSub: method(
    ['client', 'owner'],
    [clientId, subscription.nullish(), planId, shown],
    done,
  ),
  stripeChangeToGuest: method('owner', [clientId, subscription.nullish()], done),

  /** Tells whether the client gets the mail about it. */
  sendPlanToActiveGuest: method('owner', [clientId, planId], z.boolean()),
  /** Takes an offered plan back from a client; older pages tell which ones are left. */
  updateOfferedPlans: method('owner', [planId.or(list(z.object({ plan: planId }), 1000)), clientId], done),

  stripeInitiateService: method('owner', [clientId, account], done),
  /** They begin later; nobody is asked again. */
  leaveServicesWaiting: method('owner', [list(clientId, 1000)], done),
  getAutomationStartDate: method('owner', [z.object({ clientId })], serviceStart.optional()),
  insertStartPlanSchedule: method(
    'owner',
    [z.object({ clientInfo: z.object({ _id: clientId }), newStartDate: moment })],
    serviceStart,
  ),
  updateStartPlanSchedule: method(
    'owner',
    [z.object({ scheduleId: clientId, newStartDate: moment }), added(moment)],
    serviceStart,
  ),

  /** What the client has to pay comes first, then the newest. */
  returnHostedInvoiceUrl: method(
    ['client', 'team'],
    [customer, account],
    z.object({
      data: z.array(
        z.object({
          hosted_invoice_url: z.string(),
          payment_intent: z.string(),
          /** What whoever pays it today gets for it. */
          brings: z.record(language, z.string()).optional(),
        }),
      ),
    }),
  ),
  /** Why a payment has not arrived; empty when it has. */
  returnStatusPaymentItent: method(
    ['client', 'team'],
    [text(100), account],
    z.enum(['', 'declined', 'processing']),
  ),
  /** Drops what a client whose plan has ended still owes. */
  voidOpenInvoices: method('owner', [clientId], done),
  returnCurrentCoupon: method(['client', 'owner'], [subscription, account], discount.optional()),
  stripeUpdateCouponSubscription: method('owner', [subscription, text(50), account], done),
  stripeRemoveCouponSubscription: method('owner', [subscription, account], done),
}

export const publications = {
  /** The plan that a client has or had last, with the names of what it brings. */
  ownSubscriptionPlan: publication('client', [], ['SubscriptionPlans']),
  /** Clients who have paid, and wait: something was just planned for them from this page. */
  servicesToBegin: publication('owner', [], ['Clients']),
}
