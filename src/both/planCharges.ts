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

/** What buyers of a plan pay, in cents: nothing today if it begins with a trial, and the last one goes on for good. */
export const paymentsOf = (plan: Plan, coupon?: Coupon) => [
  ...(plan.trialPeriod ? [0] : []),
  ...chargesOf(termsOf(plan), coupon).flatMap(({ cents, times }) =>
    Array<number>(times === Infinity ? 1 : times).fill(cents),
  ),
]

/** Whether one of the payments is higher than the same one was on show. */
export const isDearer = (payments: readonly number[], shown: readonly number[]) => {
  const at = (cents: readonly number[], index: number) => cents[index] ?? cents.at(-1) ?? 0
  return [...payments, ...shown].some((_, index) => at(payments, index) > at(shown, index))
}
