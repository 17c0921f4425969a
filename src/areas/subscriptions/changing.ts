import { waitsForService } from '@/both/clientSubscription'
import type { NextPayment } from '@/both/contract/subscriptions'
import type { Plan } from '@/both/contract/products'
import { planForClient } from '@/both/takingPlan'
import { trialText } from '@/areas/prices'
import { formatShortDay } from '@/core/helpers/dateTime'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'
import { isUnpaid } from './controls'
import type { Subscription } from './states'

/** What another plan costs next, and when that is paid. */
const costOfChange = (subscription: Subscription, offered: Plan, price: string) => {
  const { status, current_period_end: next } = subscription
  if (status === 'incomplete' || status === 'incomplete_expired') {
    const { trialPeriod } = planForClient(offered, subscription)
    return trialPeriod
      ? t('modals.modifysubscriptionplan.CHARGEAFTERTRIAL', { trial: trialText(trialPeriod), price })
      : t('modals.modifysubscriptionplan.CHARGENOW', { price })
  }
  if (isUnpaid(subscription)) return t('modals.modifysubscriptionplan.CHARGEAFTERDEBT', { price })
  return waitsForService(subscription) || !next
    ? t('modals.modifysubscriptionplan.CHARGELATER', { price })
    : t('modals.modifysubscriptionplan.NEXTCHARGE', { date: formatShortDay(next), price })
}

const priceOf = ({ cents, currency }: NextPayment) => formatCents(cents, currency)

/** Of a coupon that others have used, or that is for another currency. */
export const couponIsLost = (next: NextPayment) =>
  next.lostCoupon && t('clients.managesubs.LOSTCOUPON', { coupon: next.lostCoupon })

/** What whoever goes on without it pays. */
export const goesOnWithout = (next: NextPayment) =>
  `${couponIsLost(next)} ${t('modals.modifysubscriptionplan.CHARGELATER', { price: priceOf(next) })}`

/** What another plan will cost, and when all that comes with it is there. */
export const textsOfChange = (subscription: Subscription, plan: Plan, next: NextPayment) =>
  [
    costOfChange(subscription, plan, priceOf(next)),
    couponIsLost(next),
    plan.automations?.length &&
      t(`modals.modifysubscriptionplan.${next.isAtOnce ? 'SESSIONSLATER' : 'SESSIONS'}`),
  ].filter(text => !!text)
