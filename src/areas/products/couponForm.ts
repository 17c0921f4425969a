import type { Coupon, NewCoupon } from '@/both/contract/products'
import { endOfDay, type Day } from '@/core/helpers/days'
import { t } from '@/i18n'
import { isPrice } from './productForm'

export const emptyCoupon = () => ({
  name: '',
  kind: 'percentage' as 'percentage' | 'fixedAmount',
  percentage: '',
  fixedAmount: '',
  duration: 'once' as Coupon['duration'],
  months: '',
  redeemBy: undefined as Day | undefined,
  maxRedemptions: '',
})
export type CouponValues = ReturnType<typeof emptyCoupon>

const isCount = (typed: string, digits: number) =>
  /^[1-9]\d*$/.test(typed.trim()) && typed.trim().length <= digits
const isPercentage = (typed: string) => /^(100|[1-9]?\d(\.\d{1,2})?)$/.test(typed) && Number(typed) > 0

/** Returns the error texts of a new coupon. Fields that the form does not show are not checked. */
export const couponFaults = (values: CouponValues) => ({
  name: !values.name.trim() && t('modals.newcoupon.NOCODE'),
  percentage:
    values.kind === 'percentage' && !isPercentage(values.percentage) && t('modals.newcoupon.BADPERCENTAGE'),
  fixedAmount: values.kind === 'fixedAmount' && !isPrice(values.fixedAmount) && t('modals.newaddon.BADPRICE'),
  months: values.duration === 'repeating' && !isCount(values.months, 2) && t('modals.newcoupon.BADCOUNT'),
  maxRedemptions:
    !!values.maxRedemptions.trim() && !isCount(values.maxRedemptions, 6) && t('modals.newcoupon.BADCOUNT'),
})

export const couponIn = (values: CouponValues): NewCoupon => ({
  id: values.name.trim().toUpperCase(),
  ...(values.kind === 'percentage'
    ? { percent_off: values.percentage }
    : { amount_off: Math.round(Number(values.fixedAmount) * 100) }),
  duration: values.duration,
  ...(values.duration === 'repeating' && { duration_in_months: values.months.trim() }),
  ...(values.redeemBy && { redeem_by: Math.trunc(+endOfDay(values.redeemBy) / 1000) }),
  ...(values.maxRedemptions.trim() && { max_redemptions: values.maxRedemptions.trim() }),
})
