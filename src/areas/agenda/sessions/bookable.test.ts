import { expect, it } from 'vitest'
import { canUseVouchers, NOT_BOOKABLE, termsOf, type Bookable } from './bookable'

const kept = { limit: '8', useVoucher: true }
const open: Bookable = { ...NOT_BOOKABLE, ...kept, kept, bookableBy: 'true' }
const closed: Bookable = { ...open, bookableBy: 'false' }

it.each<[string, Bookable, stored: object]>([
  ['is closed for bookings', closed, { public: false, limit: 8, useVoucher: true }],
  ['is closed after its limit was emptied', { ...closed, limit: '' }, { public: false, limit: 8 }],
  ['takes no packs any more', { ...closed, useVoucher: false }, { limit: 8, useVoucher: false }],
  ['was never open', { ...NOT_BOOKABLE, useVoucher: true }, { limit: '', useVoucher: false }],
])('keeps what a session costs, and for how many it is, when it %s', (_, terms, stored) => {
  expect(termsOf(terms)).toMatchObject(stored)
  expect(canUseVouchers(terms)).toBe(!!terms.kept)
})
