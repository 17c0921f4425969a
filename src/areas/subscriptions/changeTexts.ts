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

/** Says what the client will pay for the new plan, and when. */
const costOfChange = (subscription: Subscription, offered: Plan, price: string) => {
  const { current_period_end: next } = subscription
  if (hasNeverPaid(subscription)) {
    const { trialPeriod } = planForClient(offered, subscription)
    return trialPeriod
      ? t('modals.modifysubscriptionplan.CHARGEAFTERTRIAL', { trial: trialText(trialPeriod), price })
      : t('modals.modifysubscriptionplan.CHARGENOW', { price })
  }
  if (isUnpaid(subscription)) return t('modals.modifysubscriptionplan.CHARGEAFTERDEBT', { price })
  return waitsForService(subscription) || !next
    ? t('modals.modifysubscriptionplan.CHARGELATER', { price })
    : t('modals.modifysubscriptionplan.NEXTCHARGE', { date: formatDayInText(next), price })
}

const priceOf = ({ cents, currency }: NextPayment) => formatCents(cents, currency)

/**
 * Says that the client's coupon is no longer valid. The coupon may be used up, or have another currency than the plan.
 */
export const lostCouponText = (next: NextPayment) =>
  next.lostCoupon && t('clients.managesubs.LOSTCOUPON', { coupon: next.lostCoupon })

/** Says that the client's coupon is no longer valid, and what the client will pay without it. */
export const lostCouponQuestion = (next: NextPayment) =>
  `${lostCouponText(next)} ${t('modals.modifysubscriptionplan.CHARGELATER', { price: priceOf(next) })}`

/** Says what the new plan costs, and what the client does not get immediately. */
export const textsOfChange = (subscription: Subscription, plan: Plan, next: NextPayment) =>
  [
    costOfChange(subscription, plan, priceOf(next)),
    lostCouponText(next),
    next.isAtOnce
      ? voucherOfferOf(plan) && t('modals.modifysubscriptionplan.SESSIONSLATER')
      : plan.automations?.length && t('modals.modifysubscriptionplan.SESSIONS'),
  ].filter(text => !!text)
