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
  const charge = coupon.duration === 'once' ? firstCharge : laterCharge
  return {
    original: formatCents(charge(plan), currency),
    string1: formatCents(charge(plan, coupon), currency),
    string2: frequencyText(frecuency) + howLong(coupon),
    string3:
      coupon.duration === 'forever'
        ? ''
        : `${t('billing.AFTER')} ${productPrice(plan)} ${frequencyText(frecuency)}`,
  }
}
