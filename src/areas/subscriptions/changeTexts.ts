/** Texts that tell users what a change of the plan costs. */
import { hasNeverPaid, isUnpaid, waitsForService } from '@/both/clientSubscription'
import type { NextPayment } from '@/both/contract/subscriptions'
import type { Plan } from '@/both/contract/products'
import { voucherOfferOf } from '@/both/products'
import { planForClient } from '@/both/subscribeRules'
import { trialText } from '@/areas/prices'
import { formatDayInText } from '@/core/helpers/dateTime'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'
import type { Subscription } from './states'

const priceOf = ({ cents, currency }: NextPayment) => formatCents(cents, currency)

/** Says what the client will pay next, and when. */
export const nextPaymentText = (subscription: Subscription, next: NextPayment) => {
  const { current_period_end: end } = subscription
  const price = priceOf(next)
  if (isUnpaid(subscription)) return t('modals.modifysubscriptionplan.CHARGEAFTERDEBT', { price })
  return waitsForService(subscription) || !end
    ? t('modals.modifysubscriptionplan.CHARGELATER', { price })
    : t('modals.modifysubscriptionplan.NEXTCHARGE', { date: formatDayInText(end), price })
}

/** Says what the client will pay for the new plan, and when. */
const costOfChange = (subscription: Subscription, offered: Plan, next: NextPayment) => {
  if (!hasNeverPaid(subscription)) return nextPaymentText(subscription, next)
  const { trialPeriod } = planForClient(offered, subscription)
  const price = priceOf(next)
  return trialPeriod
    ? t('modals.modifysubscriptionplan.CHARGEAFTERTRIAL', { trial: trialText(trialPeriod), price })
    : t('modals.modifysubscriptionplan.CHARGENOW', { price })
}

/**
 * Says that the client's coupon is no longer valid. The coupon may be used up, or have another currency than the plan.
 */
export const lostCouponText = (next: NextPayment) =>
  next.lostCoupon && t('clients.managesubs.LOSTCOUPON', { coupon: next.lostCoupon })

/** Says what the new plan costs, and what the client does not get immediately. */
export const textsOfChange = (subscription: Subscription, plan: Plan, next: NextPayment) => {
  // A chat limit that came with the former plan ends with the next payment, too.
  const bringsContent = plan.automations?.length || subscription.configChat?.productId
  return [
    costOfChange(subscription, plan, next),
    lostCouponText(next),
    next.isAtOnce
      ? voucherOfferOf(plan) && t('modals.modifysubscriptionplan.SESSIONSLATER')
      : bringsContent && t('modals.modifysubscriptionplan.SESSIONS'),
  ].filter(text => !!text)
}
