import { expect, test } from 'vitest'
import type { Coupon, Plan } from '@/both/contract/products'
import { couponPrice } from './couponPrice'

const AFTER = 'billing.AFTER 50,00 € modals.newclient.EACHMONTHS'

test.each<[string, Partial<Plan>, Partial<Coupon>, string[]]>([
  [
    'the first payment alone',
    {},
    { percent_off: 20 },
    ['50,00 €', '40,00 €', 'modals.newclient.EACHMONTHS billing.FIRSTPAY', AFTER],
  ],
  [
    'a first payment that costs more',
    { firstMonthExtra: '60' },
    { percent_off: 20 },
    ['60,00 €', '48,00 €', 'modals.newclient.EACHMONTHS billing.FIRSTPAY', AFTER],
  ],
  [
    'every payment',
    {},
    { amount_off: 1000, currency: 'eur', duration: 'forever' },
    ['50,00 €', '40,00 €', 'modals.newclient.EACHMONTHS', ''],
  ],
  [
    'some months, and more than the price',
    { frecuency: '3' },
    { amount_off: 9000, currency: 'eur', duration: 'repeating', duration_in_months: 2 },
    [
      '50,00 €',
      '0,00 €',
      'landingpage.EACH 3 cookiespolicy.MONTHS clients.managesubs.DURING 2 clients.managesubs.COUTES',
      'billing.AFTER 50,00 € landingpage.EACH 3 cookiespolicy.MONTHS',
    ],
  ],
])('a coupon for %s', (_, plan, coupon, expected) => {
  const monthly = { price: 50, currency: 'eur', frecuency: '1', ...plan } as Plan
  const lines = Object.values(couponPrice(monthly, { duration: 'once', ...coupon } as Coupon))
  expect(lines.map(line => line.replaceAll(/\s/g, ' ').replaceAll(' EUR', ' €'))).toEqual(expected)
})
