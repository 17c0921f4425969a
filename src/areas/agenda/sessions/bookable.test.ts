import { expect, it } from 'vitest'
import { canUseVouchers, NOT_BOOKABLE, termsOf, type Bookable } from './bookable'

const kept = { limit: '8', useVoucher: true }
const open: Bookable = { ...NOT_BOOKABLE, ...kept, kept, bookableBy: 'true' }
const closed: Bookable = { ...open, bookableBy: 'false' }

it.each<[string, Bookable, stored: object]>([
  [
    'keeps the limit and the use of vouchers when clients can no longer book',
    closed,
    { public: false, limit: 8, useVoucher: true },
  ],
  [
    'keeps the stored limit when clients can no longer book, even if the user has cleared the field',
    { ...closed, limit: '' },
    { public: false, limit: 8 },
  ],
  [
    'keeps the limit when the session no longer takes vouchers',
    { ...closed, useVoucher: false },
    { limit: 8, useVoucher: false },
  ],
  [
    'has no limit and no vouchers if clients could never book',
    { ...NOT_BOOKABLE, useVoucher: true },
    { limit: '', useVoucher: false },
  ],
])('%s', (_, terms, stored) => {
  expect(termsOf(terms)).toMatchObject(stored)
  expect(canUseVouchers(terms)).toBe(!!terms.kept)
})
