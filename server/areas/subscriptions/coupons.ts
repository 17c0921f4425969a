import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { cardSubscription, discountOf, isDiscountValidAt } from '../payments'
import { usableCoupon } from '../products'
import { remainingDiscount } from './nextPayment'
import { visibleSubscriber } from './subscriptions'

const inSeconds = (date: Date) => Math.trunc(+date / 1000)

const ownSubscription = (caller: Caller, id: string) => cardSubscription(visibleSubscriber(caller, id))

export const methods = defineMethods({
  returnCurrentCoupon(caller, id) {
    const discount = remainingDiscount(ownSubscription(caller, id))
    if (!discount) return undefined
    const { coupon, start, end } = discount
    return { coupon, start: inSeconds(start), ...(end && { end: inSeconds(end) }) }
  },
  stripeUpdateCouponSubscription(caller, id, code) {
    const { account, currency, endsThen, discount, zone, paidUntil } = ownSubscription(caller, id)
    if (endsThen) refuse('subscriptionEnded')
    if (discount?.coupon.id === code && isDiscountValidAt(discount, paidUntil)) return
    const coupon = usableCoupon(account, code, currency)
    db.CardSubscriptions.change(id, draft => (draft.discount = discountOf(coupon, paidUntil, zone)))
  },
  stripeRemoveCouponSubscription(caller, id) {
    db.CardSubscriptions.change(ownSubscription(caller, id)._id, draft => delete draft.discount)
  },
})
