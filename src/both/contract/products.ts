import { z } from 'zod'
import { automationShape } from './automations'
import { added, done, id, idOf, list, method, moment, publication, text, type Shape } from './define'

/** Numbers are kept as they were typed. */
const typedNumber = z.union([text(20), z.number()])
const automations = z.array(automationShape)

/** What the professional sells by subscription. */
export const planShape = z.looseObject({
  _id: idOf('SubscriptionPlans'),
  name: z.string(),
  description: z.string().optional(),
  price: z.number(),
  /** What the first month costs, where that is more. */
  firstMonthExtra: typedNumber.nullish(),
  currency: z.string(),
  /** Months between two charges, as typed. */
  frecuency: typedNumber,
  /** In days. */
  trialPeriod: z.union([z.literal(false), z.number()]).optional(),
  /** Else it is sold to those only to whom it is offered. */
  visibleAllClients: z.boolean().optional(),
  taxName: z.string().optional(),
  /** The provider's id of the tax, or "exento". */
  taxStripeId: z.string().optional(),
  automations,
  /** The professional's id. */
  owner: id,
  /** Not sold any more; those who have it keep it. */
  removed: z.boolean(),
  /** The provider's ids. */
  stripePlan: z.string().optional(),
  stripeProduct: z.string().optional(),
  updatedAt: moment.optional(),
})
export type Plan = Shape<typeof planShape>

/** What the professional sells once. */
export const addonShape = z.looseObject({
  _id: idOf('Addons'),
  professionalId: id,
  name: z.string(),
  description: z.string().optional(),
  /** In old ones as typed. */
  price: z.union([z.string(), z.number()]),
  currency: z.string(),
  /** Else it is sold to those only to whom it is offered. */
  visibleAllClients: z.boolean().optional(),
  taxName: z.string().optional(),
  taxStripeId: z.string().optional(),
  automations: automations.optional(),
  removed: z.boolean().optional(),
  updatedAt: moment.optional(),
})
export type Addon = Shape<typeof addonShape>

export const COUPON_DURATIONS = ['once', 'repeating', 'forever'] as const

/** A discount as the card provider tells it: a percentage, or an amount in cents. */
export const couponShape = z.object({
  /** What buyers type. */
  id: z.string(),
  percent_off: z.number().optional(),
  amount_off: z.number().optional(),
  currency: z.string().optional(),
  duration: z.enum(COUPON_DURATIONS),
  duration_in_months: z.number().optional(),
  /** Until when it can be used, in seconds. */
  redeem_by: z.number().optional(),
  max_redemptions: z.number().optional(),
  times_redeemed: z.number(),
  /** It can still be used. */
  valid: z.boolean(),
})
export type Coupon = Shape<typeof couponShape>

const amount = z.number().min(0.01).max(999_999.99).multipleOf(0.01)
/** A whole number from 1 on, as it was typed. */
const typedCount = (digits: number) => text(digits).regex(/^[1-9]\d*$/)

/** What can still be changed once somebody may have bought it. */
const content = z.object({
  name: text(200).regex(/\S/),
  description: text(2000),
  visibleAllClients: z.boolean(),
  automations: list(automationShape, 20),
})
export type ProductContent = Shape<typeof content>

/** Whose it is and its currency are the server's matter. */
const newProduct = content.extend({ price: amount, taxStripeId: text(100) })

const newPlan = newProduct.extend({
  frecuency: typedCount(2),
  trialPeriod: z.union([z.literal(false), z.int().min(1).max(90)]),
  firstMonthExtra: amount.optional(),
})
export type NewPlan = Shape<typeof newPlan>

const newCoupon = z.object({
  id: text(50).min(1),
  /** Either this or an amount in cents. */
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
  /** The last is what the form began with. */
  updateSubscriptionPlan: method(
    'owner',
    [content.extend({ _id: idOf('SubscriptionPlans') }), added(content.partial())],
    planShape,
  ),
  /** Takes a plan off sale, and back from those to whom it was offered. */
  updateRemovedPlanField: method('owner', [idOf('SubscriptionPlans')], done),

  addAddonProduct: method('owner', [newProduct], addonShape),
  updateAddonProduct: method('owner', [idOf('Addons'), content, added(content.partial())], addonShape),
  /** Takes an add-on off sale, and back from those to whom it was offered. */
  daleteAddonProduct: method('owner', [idOf('Addons')], done),

  /** The newest first. The server goes by the payment account that it has stored. */
  stripeCouponList: method('owner', [text(100).optional()], z.array(couponShape)),
  addCouponToStripe: method('owner', [newCoupon], done),
  stripeCouponDelete: method('owner', [text(50)], done),
}

export const publications = {
  allActiveSubscriptionPlansForProfessional: publication('team', [], ['SubscriptionPlans']),
  allActiveSubscriptionPlansForCollaborator: publication('team', [], ['SubscriptionPlans']),
  allActiveAddonsForProfessional: publication('team', [], ['Addons']),
}
