import type { Discount } from '@/both/contract/subscriptions'
import type { Plan } from '@/both/contract/products'
import { chargesOf, termsOf } from '@/both/planCharges'
import { planForClient } from '@/both/takingPlan'
import { formatShortDay } from '@/core/helpers/dateTime'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'
import { waitsForService } from './controls'
import type { Subscription } from './states'

/** What another plan will cost, and from when on. */
export const costOfChange = (subscription: Subscription, offered: Plan, discount?: Discount) => {
  const plan = planForClient(offered, subscription)
  const { status, current_period_end: next } = subscription
  const hasNeverPaid = status === 'incomplete' || status === 'incomplete_expired'
  const { coupon } = discount ?? {}
  const holds = !hasNeverPaid && (!coupon?.currency || coupon.currency === plan.currency)
  const price = formatCents(chargesOf(termsOf(plan), holds ? coupon : undefined)[0]!.cents, plan.currency)
  if (waitsForService(subscription)) return t('modals.modifysubscriptionplan.CHARGELATER', { price })
  const date = hasNeverPaid ? '' : formatShortDay(next)
  return date
    ? t('modals.modifysubscriptionplan.NEXTCHARGE', { date, price })
    : t('modals.modifysubscriptionplan.CHARGENOW', { price })
}
