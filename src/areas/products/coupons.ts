import type { Coupon } from '@/both/contract/products'
import { call, callQuietly } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { t } from '@/i18n'
import { askAndDo } from '@/kit/messages'
import type { StatusChip } from '@/kit/statusChip'

/** The coupons of the payment account, the newest first. Call `loadCoupons` to update them. */
export const stripeCouponList = sessionKey<Coupon[]>('stripeCouponList')

export const loadCoupons = async (account: string) =>
  stripeCouponList.set(await callQuietly('stripeCouponList', account))

/**
 * Returns the label for the state of a coupon. "Reserved" means that all remaining uses are reserved for open invoices
 * and for the next payments of subscriptions.
 */
export const stateOf = ({ valid, max_redemptions = 0, times_redeemed, redeem_by }: Coupon): StatusChip => {
  const isOver = redeem_by !== undefined && redeem_by * 1000 <= Date.now()
  if (valid) return { kind: 'ok', text: t('team.ACTIVE') }
  return !isOver && times_redeemed < max_redemptions
    ? { kind: 'warning', text: t('payments.coupons.RESERVED') }
    : { kind: 'neutral', text: t('team.INACTIVE') }
}

export const deleteCoupon = (couponId: string) =>
  askAndDo({
    about: couponId,
    text: t('dashboard.swal.COUPONWARN'),
    confirmLabel: t('kit.message.DELETE'),
    async action() {
      await call('stripeCouponDelete', couponId)
      stripeCouponList.set(stripeCouponList.value?.filter(({ id }) => id !== couponId))
    },
    success: { title: t('dashboard.swal.ELIMINATED'), text: t('dashboard.swal.PRODUCTELIMINATED') },
  })
