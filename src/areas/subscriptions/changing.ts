import type { Plan } from '@/both/contract/products'
import { firstCharge } from '@/both/planCharges'
import { formatTextMonthYear } from '@/core/helpers/dateTime'
import { dayOf } from '@/core/helpers/days'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'
import type { Subscription } from './states'

/** What another plan will cost, and from when on. */
export const costOfChange = ({ status, current_period_end }: Subscription, plan: Plan) => {
  const price = formatCents(firstCharge(plan), plan.currency)
  const hasNeverPaid = status === 'incomplete' || status === 'incomplete_expired'
  const date = hasNeverPaid ? '' : formatTextMonthYear(dayOf(current_period_end))
  return date
    ? t('modals.modifysubscriptionplan.NEXTCHARGE', { date, price })
    : t('modals.modifysubscriptionplan.CHARGENOW', { price })
}
