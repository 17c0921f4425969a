import { waitsForService } from '@/both/clientSubscription'
import type { Discount } from '@/both/contract/subscriptions'
import type { Plan } from '@/both/contract/products'
import { chargesOf, isCoveredBy, termsOf } from '@/both/planCharges'
import { planForClient } from '@/both/takingPlan'
import { trialText } from '@/areas/prices'
import { formatShortDay } from '@/core/helpers/dateTime'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'
import { isUnpaid } from './controls'
import type { Subscription } from './states'

/** What another plan will cost, and from when on. */
export const costOfChange = (subscription: Subscription, offered: Plan, discount?: Discount) => {
  const plan = planForClient(offered, subscription)
  const { status, current_period_end: next } = subscription
  const hasNeverPaid = status === 'incomplete' || status === 'incomplete_expired'
  const { coupon } = discount ?? {}
  const holds = !hasNeverPaid && (!coupon?.currency || coupon.currency === plan.currency)
  const price = formatCents(chargesOf(termsOf(plan), holds ? coupon : undefined)[0]!.cents, plan.currency)
  if (hasNeverPaid) {
    const trial = plan.trialPeriod && trialText(plan.trialPeriod)
    return trial
      ? t('modals.modifysubscriptionplan.CHARGEAFTERTRIAL', { trial, price })
      : t('modals.modifysubscriptionplan.CHARGENOW', { price })
  }
  if (isUnpaid(subscription)) return t('modals.modifysubscriptionplan.CHARGEAFTERDEBT', { price })
  return waitsForService(subscription) || !next
    ? t('modals.modifysubscriptionplan.CHARGELATER', { price })
    : t('modals.modifysubscriptionplan.NEXTCHARGE', { date: formatShortDay(next), price })
}

/** When all that comes with another plan is there: clients wait for what costs more until they have paid it. */
export const whenItComes = (subscription: Subscription, plan: Plan, isOwnChange: boolean) => {
  const isNow = subscription.status === 'active' && (!isOwnChange || isCoveredBy(subscription, plan))
  return t(`modals.modifysubscriptionplan.${isNow ? 'SESSIONSLATER' : 'SESSIONS'}`)
}
