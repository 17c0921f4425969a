import { packOf } from '@/both/products'
import { isPlanOf } from '@/both/takingPlan'
import { SubscriptionPlans } from '@/collections'
import { buyersPrice } from '@/areas/prices'
import { business } from '@/core/whoAmI'
import type { Subscription } from './states'

/** What can be offered to a client: all plans but the present one, the newest first. */
export const planOfferChange = (subscription: Subscription) => {
  const onSale = { owner: business.value?._id, removed: false }
  const plans = SubscriptionPlans.find(onSale, { sort: { updatedAt: -1 } })
  return plans.filter(plan => subscription.plan_name === 'Invitado' || !isPlanOf(subscription, plan))
}

/** The name of the pack of sessions that comes with the client's plan. */
export const getVoucher = ({ plan_id }: Subscription) => {
  const plan = plan_id ? SubscriptionPlans.findOne(plan_id) : undefined
  return plan && packOf(plan)?.name
}

/** What a client pays for the present plan, as it was sold. */
export const soldPrice = ({ plan_price, plan_currency, plan_frecuency = 1, plan_extra }: Subscription) =>
  plan_price === undefined
    ? undefined
    : buyersPrice({
        price: plan_price,
        currency: plan_currency ?? '',
        frecuency: plan_frecuency,
        firstMonthExtra: plan_extra,
      })
