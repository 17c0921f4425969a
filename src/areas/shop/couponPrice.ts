import type { Coupon, Plan } from '@/both/contract/products'
import { firstCharge, laterCharge } from '@/both/planCharges'
import { durationText, frequencyText, productPrice } from '@/areas/prices'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'

const howLong = (coupon: Coupon) =>
  ({ once: ` ${t('billing.FIRSTPAY')}`, repeating: ` ${durationText(coupon)}`, forever: '' })[coupon.duration]

/** What a plan costs without a coupon and with it, how long, and what it costs then. */
export const couponPrice = (plan: Plan, coupon: Coupon) => {
  const { currency, frecuency } = plan
  const isOnce = coupon.duration === 'once'
  const charge = isOnce ? firstCharge : laterCharge
  // A first payment of its own does not come again each month.
  const rhythm = isOnce && plan.firstMonthExtra ? '' : frequencyText(frecuency)
  return {
    original: formatCents(charge(plan), currency),
    rhythm,
    string1: formatCents(charge(plan, coupon), currency),
    string2: (rhythm + howLong(coupon)).trim(),
    string3:
      coupon.duration === 'forever'
        ? ''
        : `${t('billing.AFTER')} ${productPrice(plan)} ${frequencyText(frecuency)}`,
  }
}
