import { expect, it } from 'vitest'
import type { SessionVoucher } from './contract/vouchers'
import { isUsable, vouchersFor, vouchersOf } from './sessionVouchers'

const now = new Date(2026, 2, 30, 18)
const renew = { renewEveryNumber: '1', renewPeriod: 'months', renewOn: '31' } as const

it.each<[string, boolean, Partial<SessionVoucher>]>([
  ['has sessions left', true, {}],
  ['is used up', false, { consumedSessions: 10 }],
  ['is used up, with its size stored as text', false, { sessions: '10', consumedSessions: 10 }],
  ['ends today', false, { expirationDate: new Date(2026, 2, 30, 23) }],
  ['ends tomorrow', true, { expirationDate: new Date(2026, 2, 31, 1) }],
  ['ends on a day stored as text', false, { expirationDate: '2026-03-30' }],
  ['is renewed tomorrow', true, { renew, expirationDate: new Date(2026, 2, 30, 23, 59, 59) }],
  ['was renewed today', false, { renew, expirationDate: new Date(2026, 2, 29, 23, 59, 59) }],
  [
    'has ended in the time zone of the client',
    false,
    { expirationDate: '2026-03-31', endsAt: new Date(2026, 2, 30, 17) },
  ],
  ['has lasted its 30 days, including a change of the clocks', false, { expirationDays: 30 }],
  ['lasts one more day', true, { expirationDays: '31' }],
  ['was moved to the history', false, { goToHistory: true }],
])('a voucher that %s is usable: %s', (_name, expected, fields) => {
  const voucher = { id: 'one', sessions: 10, consumedSessions: 3, createdAt: new Date(2026, 1, 28, 23) }
  expect(isUsable({ ...voucher, ...fields }, now)).toBe(expected)
})

it('lets the next voucher pay for later sessions, unless it belongs to a plan that will end or is unpaid', () => {
  const ofPlan: SessionVoucher = {
    id: 'plan',
    sessions: 4,
    generatedBy: 'SUBPLAN',
    renew,
    endsAt: new Date(2026, 3, 1),
  }
  const byHand: SessionVoucher = { ...ofPlan, id: 'hand', generatedBy: undefined }
  const inMay = { date: new Date(2026, 4, 4, 9) }
  const offered = (subscription: Parameters<typeof vouchersOf>[0]) =>
    vouchersFor(vouchersOf({ sessionVouchers: [ofPlan, byHand], ...subscription }), inMay, now).map(
      ({ id }) => id,
    )
  expect(offered({ status: 'active' })).toEqual(['plan', 'hand'])
  expect(offered({ status: 'active', cancel_at_period_end: true })).toEqual(['hand'])
  expect(offered({ status: 'past_due' })).toEqual(['hand'])
})

it('lets clients book the day on which their plan renews a voucher, even if the present one is used up', () => {
  const used: SessionVoucher = {
    id: 'plan',
    sessions: 4,
    consumedSessions: 4,
    generatedBy: 'SUBPLAN',
    renew,
    endsAt: new Date(2026, 3, 6),
  }
  const canBook = (day: number) => vouchersFor([used], { date: new Date(2026, 3, day, 18) }, now).length > 0
  expect([4, 5, 6].map(canBook)).toEqual([false, true, true])
})
