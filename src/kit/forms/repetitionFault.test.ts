import { expect, it } from 'vitest'
import type { Day } from '@/core/helpers/days'
import { NO_REPETITION, type Repetition } from '@/core/helpers/repetition'
import { useTexts } from '@/i18n/testing'
import { repetitionFault } from './repetitionFault'

useTexts('en')

const THURSDAY = '2026-12-31' as Day
const on = (...numbers: number[]) => Array.from({ length: 7 }, (_, number) => numbers.includes(number))
const until = (day: string) => ({ end: 'concreteDay' as const, until: day as Day })

it.each<[string, Partial<Repetition>, expected: RegExp]>([
  ['without a weekday', { weekDays: on() }, /marked fields/],
  [
    'that ends before its first weekday',
    { weekDays: on(1), ...until('2027-01-03') },
    /None of these weekdays/,
  ],
  ['with too many dates', { weekDays: on(1, 2, 3, 4, 5), forWeeks: '99' }, /more than 366/],
  ['with a single date', { weekDays: on(1), ...until('2027-01-04') }, /^false$/],
])('checks a repetition %s', (_, rule, expected) =>
  expect(String(repetitionFault({ ...NO_REPETITION, repeats: true, ...rule }, THURSDAY))).toMatch(expected),
)
