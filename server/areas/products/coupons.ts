import type { Coupon, NewCoupon } from '@/both/contract/products'
import { currencyOf } from '@/both/receiptSums'
import { now } from '../../time/clock'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { ownerOnly } from '../../rights/rights'
import { db } from '../../store/store'
import { sellerOf } from './content'
import type { CardCoupon } from '../../store/serverTables'

export const methods = defineMethods({
  stripeCouponList(caller) {
    const account = ownerOnly(caller).paymentsData?.stripe_user_id
    return account
      ? db.CardCoupons.find({ account }, { sort: { createdAt: -1 } }).map(coupon => toCoupon(coupon))
      : []
  },
  addCouponToStripe(caller, { id: code, ...coupon }) {
    const owner = sellerOf(caller)
    const account = owner.paymentsData!.stripe_user_id!
    // The page chooses its texts by these messages, so they must not be changed.
    if (!/^[\p{L}\p{N}_-]+( +[\p{L}\p{N}_-]+)*$/u.test(code))
      refuse('couponCode', { reason: "Can't use special caracters" })
    if (db.CardCoupons.findOne({ account, code })) refuse('couponCode', { reason: 'Coupon already exists.' })
    if (!isComplete(coupon)) refuse('badCoupon')
    db.CardCoupons.insert({
      ...numbersOf(coupon),
      ...(coupon.amount_off && { currency: currencyOf(owner) }),
      _id: caller.newId(),
      account,
      code,
      times_redeemed: 0,
      createdAt: now(),
    })
  },
  stripeCouponDelete(caller, code) {
    const account = sellerOf(caller).paymentsData!.stripe_user_id
    const coupon = db.CardCoupons.findOne({ account, code })
    if (!coupon) return refuse('notFound')
    db.CardCoupons.remove(coupon._id)
  },
})

type Terms = Omit<NewCoupon, 'id'>

/**
 * Whether a coupon has either a percentage or an amount, a number of months only if it is valid for several months, and
 * no end in the past.
 */
const isComplete = ({ percent_off, amount_off, duration, duration_in_months, redeem_by }: Terms) =>
  Number(percent_off) > 0 !== !!amount_off &&
  (duration === 'repeating') === !!duration_in_months &&
  (redeem_by === undefined || redeem_by * 1000 > +now())

const numbersOf = ({ percent_off, duration_in_months, max_redemptions, ...terms }: Terms) => ({
  ...terms,
  ...(percent_off && { percent_off: Number(percent_off) }),
  ...(duration_in_months && { duration_in_months: Number(duration_in_months) }),
  ...(max_redemptions && { max_redemptions: Number(max_redemptions) }),
})

/**
 * Counts the reserved uses of a coupon: unpaid invoices with the coupon, and subscriptions whose next payment will use
 * it.
 */
const reservedUses = (account: string, code: string) =>
  db.CardInvoices.count({ coupon: code, account, status: 'open' }) +
  db.CardSubscriptions.count({
    'discount.coupon.id': code,
    'discount.isCounted': { $ne: true },
    account,
    endsThen: false,
  })

/**
 * Returns a coupon with the fields that pages read. `ownUses`: how many uses of the coupon are already reserved for the
 * client who wants to use it.
 */
function toCoupon({ _id, account, code, createdAt: __, ...terms }: CardCoupon, ownUses = 0): Coupon {
  const { redeem_by, max_redemptions, times_redeemed } = terms
  const isOver = redeem_by !== undefined && redeem_by * 1000 <= +now()
  const isUsedUp =
    max_redemptions !== undefined && times_redeemed + reservedUses(account, code) - ownUses >= max_redemptions
  return { ...terms, id: code, valid: !isOver && !isUsedUp }
}

/** Whether a coupon is valid for a currency. A fixed amount has a currency, a percentage is valid for all. */
export const isInCurrency = (coupon: Pick<Coupon, 'currency'>, currency: string | undefined) =>
  !currency || !coupon.currency || coupon.currency === currency

/** Returns a coupon. Throws if it can no longer be used, or if it is not valid for this currency. */
export function usableCoupon(account: string, code: string, currency?: string) {
  const coupon = db.CardCoupons.findOne({ account, code })
  const usable = coupon && toCoupon(coupon)
  if (!usable?.valid) return refuse('couponEnded')
  if (!isInCurrency(usable, currency)) refuse('couponCurrency')
  return usable
}

/**
 * Returns the coupon of a client who wants to use it again, or undefined if it is used up, has ended, or is not valid
 * for this currency.
 */
export function reusableCoupon(account: string, code: string, currency: string, ownUses = 0) {
  const coupon = db.CardCoupons.findOne({ account, code })
  const usable = coupon && toCoupon(coupon, ownUses)
  return usable?.valid && isInCurrency(usable, currency) ? usable : undefined
}

/**
 * Counts one use of a coupon. Call it when a payment with the coupon succeeds, or when a trial with the coupon begins.
 */
export function countCoupon(account: string, code: string | undefined) {
  const coupon = code && db.CardCoupons.findOne({ account, code })
  if (coupon) db.CardCoupons.change(coupon._id, draft => draft.times_redeemed++)
}
