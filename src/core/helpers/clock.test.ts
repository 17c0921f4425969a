import { afterEach, expect, it, vi } from 'vitest'
import { clockText, endsNextDay, hourAfter, minutesBetween, usualStart } from './clock'
import { dayAfter, today } from './days'

afterEach(() => void vi.useRealTimers())

it.each([
  ['10:00', '11:30', 90],
  ['23:00', '00:00', 60],
  ['22:30', '02:00', 210],
  ['10:00', '10:00', 0],
  ['10:00', '09:45', -15],
  ['15:00', '03:00', -720],
  ['', '11:00', NaN],
])('computes the time from %s to %s as %d minutes', (from, until, minutes) =>
  expect(minutesBetween(from, until)).toBe(minutes),
)

it('adds an hour, also across midnight', () => {
  expect([hourAfter('10:15'), hourAfter('23:30')]).toEqual(['11:15', '00:30'])
  expect(endsNextDay('23:30', '00:30')).toBe(true)
})

it('suggests 10:00 as the start, or the next full hour if it is later', () => {
  vi.useFakeTimers()
  const startsAt = (hour: number) => {
    vi.setSystemTime(new Date(2027, 0, 31, hour, 40))
    return usualStart(today())
  }
  expect([7, 9, 17, 23].map(startsAt)).toEqual(['10:00', '10:00', '18:00', '10:00'])
  expect(usualStart(dayAfter(today()))).toBe('10:00')
})

it('writes durations of any number of hours', () => {
  expect([59, 3599, 360_000].map(clockText)).toEqual(['00:00:59', '00:59:59', '100:00:00'])
})
