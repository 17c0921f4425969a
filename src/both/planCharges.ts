import type { Client } from './contract/clients'
import type { Coupon, Plan } from './contract/products'
import { amountOf } from './products'

type Discount = Pick<Coupon, 'amount_off' | 'percent_off'>
type Price = string | number

export const inCents = (price: Price) => Math.round(amountOf({ price }) * 100)

/** What is left to pay, in cents. Nobody gets money out of a coupon. */
export const lessDiscount = (cents: number, { amount_off, percent_off = 0 }: Discount = {}) =>
  amount_off ? Math.max(0, cents - amount_off) : Math.round((cents * (100 - percent_off)) / 100)

interface Terms {
  /** In cents, each time. */
  amount: number
  /** In place of the amount, for the next payment alone. */
  next?: number
  /** Between two payments. */
  months: number
}

export const termsOf = ({
  price,
  firstMonthExtra,
  frecuency,
}: Pick<Plan, 'price' | 'firstMonthExtra' | 'frecuency'>): Terms => ({
  amount: inCents(price),
  ...(firstMonthExtra && { next: inCents(firstMonthExtra) }),
  months: Math.max(1, Math.trunc(Number(frecuency)) || 1),
})

const perMonth = (plan: Pick<Plan, 'price' | 'frecuency'>) => {
  const { amount, months } = termsOf(plan)
  return amount / months
}

type Held = Pick<Client['subscriptionData'], 'plan_id' | 'plan_price' | 'plan_frecuency' | 'paidPlans'>
/**
 * Whether clients who change by themselves have what another plan brings before they have paid it: where it costs no more
 * than the one that they have paid, neither each month nor the first time. From there on they wait, or they could collect
 * all plans for the price of one.
 */
export function isCoveredBy(
  { plan_id, plan_price = 0, plan_frecuency = 1, paidPlans }: Held,
  plan: Pick<Plan, 'price' | 'firstMonthExtra' | 'frecuency'>,
) {
  const present = { price: Number(plan_price), frecuency: plan_frecuency }
  const isDearer =
    perMonth(plan) > perMonth(present) || chargesOf(termsOf(plan))[0]!.cents > inCents(present.price)
  return !!plan_id && !!paidPlans?.includes(plan_id) && !isDearer
}

export interface Charge {
  cents: number
  /** How many times in a row; the last goes on for good. */
  times: number
}

const discountedTimes = ({ duration, duration_in_months }: Coupon, months: number) =>
  ({ once: 1, repeating: Math.ceil((duration_in_months ?? 0) / months), forever: Infinity })[duration]

/** What is charged from the next payment on: by this the server charges, and the page says what will be. */
export function chargesOf({ amount, next = amount, months }: Terms, coupon?: Coupon): Charge[] {
  const discounted = coupon ? discountedTimes(coupon, months) : 0
  const charges = [
    { cents: lessDiscount(next, discounted ? coupon : undefined), times: 1 },
    { cents: lessDiscount(amount, coupon), times: discounted - 1 },
    { cents: amount, times: Infinity },
  ].filter(({ times }) => times > 0)
  const merged: Charge[] = []
  for (const { cents, times } of charges) {
    const last = merged.at(-1)
    if (last?.times === Infinity) break
    if (last?.cents === cents) last.times += times
    else merged.push({ cents, times })
  }
  return merged
}
