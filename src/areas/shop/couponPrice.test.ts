import { expect, test } from 'vitest'
import type { Coupon, Plan } from '@/both/contract/products'
import { couponPrice } from './couponPrice'

const MONTHLY = 'modals.newclient.EACHMONTHS'
const AFTER = `billing.AFTER 50,00 € ${MONTHLY}`

test.each<[string, Partial<Plan>, Partial<Coupon>, string[]]>([
  [
    'the first payment',
    {},
    { percent_off: 20 },
    ['50,00 €', MONTHLY, '40,00 €', `${MONTHLY} billing.FIRSTPAY`, AFTER],
  ],
  [
    'a first payment that is higher than the others',
    { firstMonthExtra: '60' },
    { percent_off: 20 },
    ['60,00 €', '', '48,00 €', 'billing.FIRSTPAY', AFTER],
  ],
  [
    'every payment',
    {},
    { amount_off: 1000, currency: 'eur', duration: 'forever' },
    ['50,00 €', MONTHLY, '40,00 €', MONTHLY, ''],
  ],
  [
    'several months, with a discount above the price',
    { frecuency: '3' },
    { amount_off: 9000, currency: 'eur', duration: 'repeating', duration_in_months: 2 },
    [
      '50,00 €',
      'landingpage.EACH 3 cookiespolicy.MONTHS',
      '0,00 €',
      'landingpage.EACH 3 cookiespolicy.MONTHS billing.FIRSTPAY',
      'billing.AFTER 50,00 € landingpage.EACH 3 cookiespolicy.MONTHS',
    ],
  ],
  [
    'several months and a higher first payment',
    { firstMonthExtra: 60 },
    { amount_off: 1000, currency: 'eur', duration: 'repeating', duration_in_months: 3 },
    [
      '60,00 €',
      '',
      '50,00 €',
      'billing.FIRSTPAY',
      `billing.AFTER 40,00 € ${MONTHLY} clients.managesubs.DURING 2 cookiespolicy.MONTHS billing.ANDAFTER 50,00 € ${MONTHLY}`,
    ],
  ],
])('describes the price of a plan with a coupon for %s', (_, plan, coupon, expected) => {
  const monthly = { price: 50, currency: 'eur', frecuency: '1', ...plan } as Plan
  const lines = Object.values(couponPrice(monthly, { duration: 'once', ...coupon } as Coupon))
  expect(lines.map(line => line.replaceAll(/\s/g, ' ').replaceAll(' EUR', ' €'))).toEqual(expected)
})
