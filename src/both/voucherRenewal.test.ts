import { expect, it } from 'vitest'
import type { RenewalRule } from './contract/vouchers'
import { getNextVoucherRenewDate } from './voucherRenewal'

const rule = (every: string, renewPeriod: RenewalRule['renewPeriod'], renewOn: string): RenewalRule => ({
  renewEveryNumber: every,
  renewPeriod,
  renewOn,
})

it.each([
  ['the day of the next month', '2023-01-03', rule('1', 'months', '5'), '2023-02-05'],
  [
    'the same day if the voucher begins later in the month',
    '2023-01-20',
    rule('1', 'months', '5'),
    '2023-02-05',
  ],
  ['the day in three months', '2023-01-20', rule('3', 'months', '15'), '2023-04-15'],
  ['a day in the next year', '2023-11-30', rule('3', 'months', '30'), '2024-02-29'],
  ['the last day of a shorter month', '2023-01-31', rule('1', 'months', '31'), '2023-02-28'],
  ['the last day of a longer month again', '2023-02-28', rule('1', 'months', '31'), '2023-03-31'],
  ['the next day, if a week begins then', '2023-01-07', rule('1', 'weeks', '0'), '2023-01-08'],
  ['the weekday in two weeks', '2023-01-04', rule('2', 'weeks', '3'), '2023-01-18'],
  ['an earlier weekday of the next week', '2023-01-04', rule('1', 'weeks', '1'), '2023-01-09'],
])('renews on %s', (_name, today, renew, expected) => {
  expect(getNextVoucherRenewDate(renew, today).nextDate).toBe(expected)
})

it.each([
  [{}, '2025-01-31'],
  [{ renewForNumber: '3', renewForPeriod: 'months' as const }, '2023-04-30'],
  [{ renewForNumber: '6', renewForPeriod: 'weeks' as const }, '2023-03-14'],
])('limits renewals to the agreed time, by default two years: %o', (limit, until) => {
  expect(getNextVoucherRenewDate({ ...rule('1', 'months', '5'), ...limit }, '2023-01-31').until).toBe(until)
})
