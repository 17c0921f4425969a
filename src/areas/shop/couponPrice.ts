import type { Coupon, Plan } from '@/both/contract/products'
import { chargesOf, termsOf, type Charge } from '@/both/planCharges'
import { frequencyText, monthsText } from '@/areas/prices'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'

/** Describes the price of a plan with a coupon. */
export const couponPrice = (plan: Plan, coupon: Coupon) => {
  const terms = termsOf(plan)
  const each = frequencyText(plan.frecuency)
  const [usual] = chargesOf(terms)
  const [first, ...later] = chargesOf(terms, coupon)
  // If the first payment has its own price, the text must not say "each month".
  const rhythm = usual!.times === 1 ? '' : each
  const during = ({ times }: Charge) =>
    times === Infinity
      ? each
      : `${each} ${t('clients.managesubs.DURING')} ${monthsText(times * terms.months)}`
  const laterTexts = later.map(charge => `${formatCents(charge.cents, plan.currency)} ${during(charge)}`)
  return {
    /** The price without the coupon, and how often it is paid. */
    original: formatCents(usual!.cents, plan.currency),
    rhythm,
    /** The reduced price. */
    string1: formatCents(first!.cents, plan.currency),
    /** For how long the reduced price applies. */
    string2: first!.times === 1 ? `${rhythm} ${t('billing.FIRSTPAY')}`.trim() : during(first!),
    /** The prices after the reduced price. Empty if the reduced price always applies. */
    string3: laterTexts.length
      ? `${t('billing.AFTER')} ${laterTexts.join(` ${t('billing.ANDAFTER')} `)}`
      : '',
  }
}
