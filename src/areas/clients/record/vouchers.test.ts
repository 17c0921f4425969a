import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { SessionVoucher } from '@/both/contract/clients'
import { allHistoryVouchers, isCurrent } from './vouchers'

beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 2, 30, 18) }))
afterEach(() => void vi.useRealTimers())

const voucher = (fields: Partial<SessionVoucher>): SessionVoucher => ({
  id: 'one',
  sessions: 10,
  consumedSessions: 3,
  createdAt: new Date(2026, 1, 28, 23),
  ...fields,
})

it.each<[string, boolean, Partial<SessionVoucher>]>([
  ['has sessions left', true, {}],
  ['is used up', false, { consumedSessions: 10 }],
  ['is used up, its size stored as text', false, { sessions: '10', consumedSessions: 10 }],
  ['expires today', false, { expirationDate: new Date(2026, 2, 30, 23) }],
  ['expires tomorrow', true, { expirationDate: new Date(2026, 2, 31, 1) }],
  ['expires on a day stored as text', false, { expirationDate: '2026-03-30' }],
  ['has lasted its 30 days, over a change of the clock', false, { expirationDays: 30 }],
  ['lasts one day more', true, { expirationDays: '31' }],
  ['was passed to the history', false, { goToHistory: true }],
])('a voucher that %s is current: %s', (_name, current, fields) => {
  expect(isCurrent(voucher(fields))).toBe(current)
})

it('tells that everything is used up only when there was something', () => {
  const [used, past] = [voucher({ consumedSessions: 10 }), voucher({ expirationDays: 1 })]
  expect([[], [used], [used, past]].map(allHistoryVouchers)).toEqual([false, true, false])
})
