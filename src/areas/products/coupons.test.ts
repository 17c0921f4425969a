import { expect, test } from 'vitest'
import type { Coupon } from '@/both/contract/products'
import { stateOf } from './coupons'

test.each<[Partial<Coupon>, kind: string]>([
  [{ valid: true }, 'ok'],
  [{ max_redemptions: 1 }, 'warning'],
  [{ max_redemptions: 1, times_redeemed: 1 }, 'neutral'],
  [{ max_redemptions: 1, redeem_by: 1_000_000 }, 'neutral'],
])('a coupon with %o has a label of the kind "%s"', (fields, kind) => {
  const coupon: Coupon = { id: 'UNO', duration: 'once', times_redeemed: 0, valid: false, ...fields }
  expect(stateOf(coupon).kind).toBe(kind)
})
