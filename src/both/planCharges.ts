/**
 * Calculates what clients are charged for a plan. The server charges these amounts, and the page shows them before the
 * purchase.
 */
import type { Coupon, Plan } from './contract/products'
import { amountOf } from './products'

type Discount = Pick<Coupon, 'amount_off' | 'percent_off'>
type Price = string | number

export const inCents = (price: Price) => Math.round(amountOf({ price }) * 100)

/** Subtracts the discount of a coupon, in cents. The result is never negative. */
export const applyDiscount = (cents: number, { amount_off, percent_off = 0 }: Discount = {}) =>
  amount_off ? Math.max(0, cents - amount_off) : Math.round((cents * (100 - percent_off)) / 100)

/** What a subscription costs, and how often it is paid. */
interface Terms {
  /** The regular payment, in cents. */
  amount: number
  /** The next payment, in cents, if it differs from the regular one. */
  next?: number
  /** The number of months between two payments. */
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

export interface Charge {
  cents: number
  /** How many times in a row the amount is charged. Infinity for the last entry in a list of charges. */
  times: number
}

const discountedTimes = ({ duration, duration_in_months }: Coupon, months: number) =>
  ({ once: 1, repeating: Math.ceil((duration_in_months ?? 0) / months), forever: Infinity })[duration]

/** Returns the charges from the next payment on, with the discount of the coupon. */
export function chargesOf({ amount, next = amount, months }: Terms, coupon?: Coupon): Charge[] {
  const discounted = coupon ? discountedTimes(coupon, months) : 0
  const charges = [
    { cents: applyDiscount(next, discounted ? coupon : undefined), times: 1 },
    { cents: applyDiscount(amount, coupon), times: discounted - 1 },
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

/**
 * Returns the payments for a plan, in cents. The last payment repeats. If the plan has a trial, the first payment is 0.
 */
export const paymentsOf = (plan: Plan, coupon?: Coupon) => [
  ...(plan.trialPeriod ? [0] : []),
  ...chargesOf(termsOf(plan), coupon).flatMap(({ cents, times }) =>
    Array<number>(times === Infinity ? 1 : times).fill(cents),
  ),
]

/** Whether one of the payments is higher than the page has shown. The last amount of each list repeats. */
export const costsMore = (payments: readonly number[], shown: readonly number[]) => {
  const at = (cents: readonly number[], index: number) => cents[index] ?? cents.at(-1) ?? 0
  return [...payments, ...shown].some((_, index) => at(payments, index) > at(shown, index))
}
