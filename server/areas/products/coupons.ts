import type { Coupon, NewCoupon } from '@/both/contract/products'
import { currencyOf } from '@/both/receiptSums'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../connection/refuse'
import { ownerOnly } from '../../connection/rights'
import { db } from '../../store/store'
import { sellerOf } from './content'
import type { CardCoupon } from '../../store/serverTables'

export const methods = defineMethods({
  stripeCouponList(caller) {
    const account = ownerOnly(caller).paymentsData?.stripe_user_id
    return account
      ? db.CardCoupons.find({ account }, { sort: { createdAt: -1 } }).map(coupon => couponAsTold(coupon))
      : []
  },
  addCouponToStripe(caller, { id: code, ...coupon }) {
    const owner = ownerOnly(caller)
    const account = accountOf(caller)
    // The page chooses its words by these reasons.
    if (!/^[\p{L}\p{N}_-]+( +[\p{L}\p{N}_-]+)*$/u.test(code))
      refuse('couponCode', "Can't use special caracters")
    if (db.CardCoupons.findOne({ account, code })) refuse('couponCode', 'Coupon already exists.')
    if (!isComplete(coupon)) refuse('badCoupon', 'Este descuento no es válido.')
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
    const coupon = db.CardCoupons.findOne({ account: accountOf(caller), code })
    if (!coupon) return refuse('notFound', 'Este cupón ya no existe.')
    db.CardCoupons.remove(coupon._id)
  },
})

const accountOf = (caller: Caller) => sellerOf(caller).paymentsData!.stripe_user_id!

type Terms = Omit<NewCoupon, 'id'>

/** One kind of discount, which can be used for a while at least. */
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

/** Whoever has bought with it and not paid yet, or pays with it next, has it as long as that can be paid. */
const heldUses = (account: string, code: string) =>
  db.CardInvoices.count({ coupon: code, account, status: 'open' }) +
  db.CardSubscriptions.count({
    'discount.coupon.id': code,
    'discount.isCounted': { $ne: true },
    account,
    endsThen: false,
  })

/** Some of its uses may be those of whoever asks. */
function couponAsTold({ _id, account, code, createdAt: __, ...terms }: CardCoupon, ownUses = 0): Coupon {
  const { redeem_by, max_redemptions, times_redeemed } = terms
  const isOver = redeem_by !== undefined && redeem_by * 1000 <= +now()
  const isUsedUp =
    max_redemptions !== undefined && times_redeemed + heldUses(account, code) - ownUses >= max_redemptions
  return { ...terms, id: code, valid: !isOver && !isUsedUp }
}

/** An amount is in one currency; a percentage is in all. */
export const isInCurrency = (coupon: Pick<Coupon, 'currency'>, currency: string | undefined) =>
  !currency || !coupon.currency || coupon.currency === currency

/** Refuses what buyers cannot use, or not for a given currency. */
export function usableCoupon(account: string, code: string, currency?: string) {
  const coupon = db.CardCoupons.findOne({ account, code })
  const told = coupon && couponAsTold(coupon)
  if (!told?.valid) return refuse('couponEnded', 'Este cupón no existe o ya no se puede usar.')
  if (!isInCurrency(told, currency)) refuse('couponCurrency', 'Este cupón es para otra moneda.')
  return told
}

/** For whoever had it before, and may have it still: nothing, when others have used it since. */
export function couponAgain(account: string, code: string, currency: string, ownUses = 0) {
  const coupon = db.CardCoupons.findOne({ account, code })
  const told = coupon && couponAsTold(coupon, ownUses)
  return told?.valid && isInCurrency(told, currency) ? told : undefined
}

/** Whoever pays with a coupon uses it as the money arrives, and whoever begins a trial with it at once. */
export function countCoupon(account: string, code: string | undefined) {
  const coupon = code && db.CardCoupons.findOne({ account, code })
  if (coupon) db.CardCoupons.change(coupon._id, draft => draft.times_redeemed++)
}
