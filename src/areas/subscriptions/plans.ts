import { voucherOfferOf } from '@/both/products'
import { isPlanOf } from '@/both/subscribeRules'
import { SubscriptionPlans } from '@/collections'
import { buyersPrice } from '@/areas/prices'
import { nameOfVoucher } from '@/areas/vouchers'
import { business } from '@/core/whoAmI'
import type { Subscription } from './states'

/** Returns the plans that can be offered to a client: all except the current plan. The last changed plan is first. */
export const planOfferChange = (subscription: Subscription) => {
  const onSale = { owner: business.value?._id, removed: false }
  const plans = SubscriptionPlans.find(onSale, { sort: { updatedAt: -1 } })
  return plans.filter(plan => subscription.plan_name === 'Invitado' || !isPlanOf(subscription, plan))
}

/** Returns the name of the voucher that is included in the client's plan. */
export const getVoucher = ({ plan_id }: Subscription) => {
  const plan = plan_id ? SubscriptionPlans.findOne(plan_id) : undefined
  const voucherOffer = plan && voucherOfferOf(plan)
  return voucherOffer && nameOfVoucher(voucherOffer)
}

/** Returns the price at which the client bought the current plan. New buyers may pay another price. */
export const soldPrice = ({ plan_price, plan_currency, plan_frecuency = 1, plan_extra }: Subscription) =>
  plan_price === undefined
    ? undefined
    : buyersPrice({
        price: plan_price,
        currency: plan_currency ?? '',
        frecuency: plan_frecuency,
        firstMonthExtra: plan_extra,
      })
