import type { Coupon, Plan } from '@/both/contract/products'
import { chargesOf, termsOf, type Charge } from '@/both/planCharges'
import { frequencyText, monthsText } from '@/areas/prices'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'

/**
 * Describes the price of a plan with a coupon: the original price, the reduced price and for how long it applies, and
 * the price afterwards.
 */
export const couponPrice = (plan: Plan, coupon: Coupon) => {
  const terms = termsOf(plan)
  const each = frequencyText(plan.frecuency)
  const [usual] = chargesOf(terms)
  const [first, ...later] = chargesOf(terms, coupon)
  // A first payment with its own price is not repeated, so the text must not say "each month".
  const rhythm = usual!.times === 1 ? '' : each
  const during = ({ times }: Charge) =>
    times === Infinity
      ? each
      : `${each} ${t('clients.managesubs.DURING')} ${monthsText(times * terms.months)}`
  const laterTexts = later.map(charge => `${formatCents(charge.cents, plan.currency)} ${during(charge)}`)
  return {
    original: formatCents(usual!.cents, plan.currency),
    rhythm,
    string1: formatCents(first!.cents, plan.currency),
    string2: first!.times === 1 ? `${rhythm} ${t('billing.FIRSTPAY')}`.trim() : during(first!),
    string3: laterTexts.length
      ? `${t('billing.AFTER')} ${laterTexts.join(` ${t('billing.ANDAFTER')} `)}`
      : '',
  }
}
