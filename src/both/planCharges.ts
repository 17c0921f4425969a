import type { Coupon, Plan } from './contract/products'
import { amountOf } from './products'

type Discount = Pick<Coupon, 'amount_off' | 'percent_off'>
type Price = string | number

export const inCents = (price: Price) => Math.round(amountOf({ price }) * 100)

/** What is left to pay, in cents. Nobody gets money out of a coupon. */
export const lessDiscount = (cents: number, { amount_off, percent_off = 0 }: Discount = {}) =>
  amount_off ? Math.max(0, cents - amount_off) : Math.round((cents * (100 - percent_off)) / 100)

/** What a plan costs the first time, in cents: that may be more than later on. */
export const firstCharge = (
  { price, firstMonthExtra }: Pick<Plan, 'price' | 'firstMonthExtra'>,
  coupon?: Discount,
) => lessDiscount(inCents(firstMonthExtra || price), coupon)

/** What a plan costs each time, in cents. */
export const laterCharge = ({ price }: Pick<Plan, 'price'>, coupon?: Discount) =>
  lessDiscount(inCents(price), coupon)
