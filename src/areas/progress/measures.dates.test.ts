import { expect, it } from 'vitest'
import type { Check } from '@/both/contract/evolution'
import { gap, pointsOf, firstValueOf } from './measures'

const check = (date: string, fat?: string, waist?: number | ''): Check => ({
  date: new Date(date),
  waist,
  metrics: { ...(fat !== undefined && { fat }) },
})
const checks = [
  check('2026-03-12T00:00:00.450Z', '0', 80),
  check('2026-03-10T00:00:00.007Z', '', ''),
  check('2026-03-08T00:00Z', '24,5', 82),
  check('2026-03-01T00:00Z', undefined, 83),
]

it('returns the points of a chart from the oldest to the newest, without days that have no value', () => {
  expect(pointsOf(checks, 'fat')).toEqual([
    { day: '2026-03-08', value: 24.5 },
    { day: '2026-03-12', value: 0 },
  ])
  expect(pointsOf(checks, 'waist').map(({ value }) => value)).toEqual([83, 82, 80])
})

it('returns the first recorded value, or the starting value of the metric if there is none', () => {
  const data = [{ t: new Date(), y: '30' }]
  expect(firstValueOf(checks, { id: 'fat', data })).toBe('24,5')
  expect(firstValueOf(checks, { id: 'pulse', data })).toBe('30')
  expect(firstValueOf([], { id: 'waist' })).toBeUndefined()
})

it.each([
  [70, 75, '+5'],
  [80, 75, -5],
  [70.123, 75, '+4.88'],
  [5, 5, '+0'],
])('returns the difference between the value %d and the goal %d', (current, goal, expected) =>
  expect(gap(current, goal)).toBe(expected),
)
