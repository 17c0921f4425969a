import { z } from 'zod'
import { automationShape } from './automations'
import { addedLater, done, id, idOf, list, method, moment, publication, text, type Shape } from './define'

/** A number, or a text as the user has typed it. */
const typedNumber = z.union([text(20), z.number()])
const automations = z.array(automationShape)

/** A subscription that a professional sells. */
export const planShape = z.looseObject({
  _id: idOf('SubscriptionPlans'),
  name: z.string(),
  description: z.string().optional(),
  price: z.number(),
  /** The price of the first payment, if it is higher than the others. */
  firstMonthExtra: typedNumber.nullish(),
  currency: z.string(),
  /** The months between two charges, as typed. */
  frecuency: typedNumber,
  /** In days. */
  trialPeriod: z.union([z.literal(false), z.number()]).optional(),
  /** Unless true, only clients to whom the plan was offered can buy it. */
  visibleAllClients: z.boolean().optional(),
  taxName: z.string().optional(),
  /** The card provider's id of the tax, or "exento" for no tax. */
  taxStripeId: z.string().optional(),
  automations,
  /** The professional id of the seller. */
  owner: id,
  /** Whether the plan is no longer sold. Clients who have the plan keep it. */
  removed: z.boolean(),
  /** The ids at the card provider. */
  stripePlan: z.string().optional(),
  stripeProduct: z.string().optional(),
  updatedAt: moment.optional(),
})
export type Plan = Shape<typeof planShape>

/** A product that clients pay once. */
export const addonShape = z.looseObject({
  _id: idOf('Addons'),
  professionalId: id,
  name: z.string(),
  description: z.string().optional(),
  /** In older add-ons a text, as typed. */
  price: z.union([z.string(), z.number()]),
  currency: z.string(),
  /** Unless true, only clients to whom the add-on was offered can buy it. */
  visibleAllClients: z.boolean().optional(),
  taxName: z.string().optional(),
  taxStripeId: z.string().optional(),
  automations: automations.optional(),
  removed: z.boolean().optional(),
  updatedAt: moment.optional(),
})
export type Addon = Shape<typeof addonShape>

export const COUPON_DURATIONS = ['once', 'repeating', 'forever'] as const

/** A discount at the card provider: a percentage, or an amount in cents. */
export const couponShape = z.object({
  /** The code that buyers type. */
  id: z.string(),
  percent_off: z.number().optional(),
  amount_off: z.number().optional(),
  currency: z.string().optional(),
  duration: z.enum(COUPON_DURATIONS),
  duration_in_months: z.number().optional(),
  /** The last moment at which the coupon can be used, in seconds since 1970. */
  redeem_by: z.number().optional(),
  max_redemptions: z.number().optional(),
  times_redeemed: z.number(),
  /** Whether the coupon can still be used. */
  valid: z.boolean(),
})
export type Coupon = Shape<typeof couponShape>

const amount = z.number().min(0.01).max(999_999.99).multipleOf(0.01)
/** A whole number from 1 on, as typed. */
const typedCount = (digits: number) => text(digits).regex(/^[1-9]\d*$/)

/** The fields that can still be changed after clients have bought the product. */
const content = z.object({
  name: text(200).regex(/\S/),
  description: text(2000),
  visibleAllClients: z.boolean(),
  automations: list(automationShape, 20),
})
export type ProductContent = Shape<typeof content>

/** A new plan or add-on. The server adds the owner and the currency. */
const newProduct = content.extend({ price: amount, taxStripeId: text(100) })

const newPlan = newProduct.extend({
  frecuency: typedCount(2),
  trialPeriod: z.union([z.literal(false), z.int().min(1).max(90)]),
  firstMonthExtra: amount.optional(),
})
export type NewPlan = Shape<typeof newPlan>

const newCoupon = z.object({
  id: text(50).min(1),
  /** Either a percentage, or `amount_off` in cents. */
  percent_off: z
    .string()
    .regex(/^(100|[1-9]\d?(\.\d{1,2})?)$/)
    .optional(),
  amount_off: z.int().min(1).max(99_999_999).optional(),
  duration: z.enum(COUPON_DURATIONS),
  duration_in_months: typedCount(2).optional(),
  redeem_by: z.int().min(0).max(1e11).optional(),
  max_redemptions: typedCount(6).optional(),
})
export type NewCoupon = Shape<typeof newCoupon>

export const methods = {
  addSubscriptionPlan: method('owner', [newPlan], planShape),
  /** The last argument is the plan as it was when the user opened the form. */
  updateSubscriptionPlan: method(
    'owner',
    [content.extend({ _id: idOf('SubscriptionPlans') }), addedLater(content.partial())],
    planShape,
  ),
  /** Stops the sale of a plan, and withdraws its offers to clients. */
  updateRemovedPlanField: method('owner', [idOf('SubscriptionPlans')], done),

  addAddonProduct: method('owner', [newProduct], addonShape),
  updateAddonProduct: method('owner', [idOf('Addons'), content, addedLater(content.partial())], addonShape),
  /** Stops the sale of an add-on, and withdraws its offers to clients. */
  daleteAddonProduct: method('owner', [idOf('Addons')], done),

  /** Returns the coupons, newest first. The server ignores the argument, and uses the stored payment account. */
  stripeCouponList: method('owner', [text(100).optional()], z.array(couponShape)),
  addCouponToStripe: method('owner', [newCoupon], done),
  stripeCouponDelete: method('owner', [text(50)], done),
}

export const publications = {
  allActiveSubscriptionPlansForProfessional: publication('team', [], ['SubscriptionPlans']),
  allActiveSubscriptionPlansForCollaborator: publication('team', [], ['SubscriptionPlans']),
  allActiveAddonsForProfessional: publication('team', [], ['Addons']),
}
