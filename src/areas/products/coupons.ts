import type { Coupon } from '@/both/contract/products'
import { call, callQuietly } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { t } from '@/i18n'
import { askAndDo } from '@/kit/messages'

/** Those of the payment account as last loaded, the newest first. */
export const stripeCouponList = sessionKey<Coupon[]>('stripeCouponList')

export const loadCoupons = async (account: string) =>
  stripeCouponList.set(await callQuietly('stripeCouponList', account))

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
