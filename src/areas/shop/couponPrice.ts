import type { Coupon, Plan } from '@/both/contract/products'
import { firstCharge, laterCharge } from '@/both/planCharges'
import { frequencyText, productPrice } from '@/areas/prices'
import { formatCents } from '@/core/helpers/money'
import { t } from '@/i18n'

const durationText = ({ duration, duration_in_months: months }: Coupon) => {
  if (duration === 'once') return ` ${t('billing.FIRSTPAY')}`
  if (duration === 'forever') return ''
  const unit = t(months === 1 ? 'clients.managesubs.COUTE' : 'clients.managesubs.COUTES')
  return ` ${t('clients.managesubs.DURING')} ${months} ${unit}`
}

/** What a plan costs without a coupon and with it, how long, and what it costs then. */
export const couponPrice = (plan: Plan, coupon: Coupon) => {
  const { currency, frecuency } = plan
  const charge = coupon.duration === 'once' ? firstCharge : laterCharge
  return {
    original: formatCents(charge(plan), currency),
    string1: formatCents(charge(plan, coupon), currency),
    string2: frequencyText(frecuency) + durationText(coupon),
    string3:
      coupon.duration === 'forever'
        ? ''
        : `${t('billing.AFTER')} ${productPrice(plan)} ${frequencyText(frecuency)}`,
  }
}
