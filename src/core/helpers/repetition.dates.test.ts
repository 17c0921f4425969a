import { describe, expect, it } from 'vitest'
import { dayOf, type Day } from './days'
import { datesOf, faultsOf, NO_REPETITION, type Repetition } from './repetition'

const on = (...numbers: number[]) => Array.from({ length: 7 }, (_, number) => numbers.includes(number))
const rule = (given: Partial<Repetition>): Repetition => ({ ...NO_REPETITION, repeats: true, ...given })
const WEDNESDAY = new Date(2024, 4, 8, 12)
const until = (day: string) => ({ end: 'concreteDay' as const, until: day as Day })

const listed = (repetition: Repetition, start = WEDNESDAY, withLastDay = false) =>
  datesOf(repetition, start, { withLastDay })
    .map(date => dayOf(date).slice(5))
    .join(' ')

describe('a weekly rule', () => {
  it.each([
    ['three weeks', rule({ weekDays: on(1, 3), forWeeks: '3' }), '05-08 05-13 05-20 05-27 05-15 05-22'],
    [
      'every second week',
      rule({ weekDays: on(1, 3), forWeeks: '3', everyWeeks: '2' }),
      '05-08 05-13 05-27 06-10 05-22 06-05',
    ],
    ['other weekdays than the start’s', rule({ weekDays: on(5), forWeeks: '2' }), '05-08 05-10 05-17'],
    ['no weekday', rule({}), '05-08'],
    [
      'until a day, without that day',
      rule({ weekDays: on(1, 3), ...until('2024-05-22') }),
      '05-13 05-20 05-08 05-15',
    ],
    [
      'until a day, every second week',
      rule({ weekDays: on(3), everyWeeks: '2', ...until('2024-06-06') }),
      '05-08 05-22 06-05',
    ],
  ])('returns the dates for %s', (_, repetition, expected) => expect(listed(repetition)).toBe(expected))

  it('includes the last day with the option withLastDay', () => {
    expect(listed(rule({ weekDays: on(3), ...until('2024-05-22') }), WEDNESDAY, true)).toBe(
      '05-08 05-15 05-22',
    )
  })

  it('keeps the time of day when the clocks change', () => {
    for (const month of [2, 9]) {
      const start = new Date(2024, month, 20, 18)
      const dates = datesOf(rule({ weekDays: on(start.getDay()), forWeeks: '5' }), start, {
        withLastDay: false,
      })
      expect(dates.map(date => date.getHours())).toEqual([18, 18, 18, 18, 18])
    }
  })
})

it('returns the fields that must be corrected', () => {
  expect(faultsOf(rule({ everyWeeks: '0', ...until('2024-05-08') }), '2024-05-08' as Day)).toEqual({
    weekDays: true,
    everyWeeks: true,
    forWeeks: false,
    until: true,
  })
})
