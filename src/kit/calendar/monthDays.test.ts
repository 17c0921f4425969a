import { expect, it } from 'vitest'
import { weekOf, type Day } from '@/core/helpers/days'
import { compareEntries, placeEntries, weeksIn } from './monthDays'
import { periodOf } from './period'

const on = (title: string, first: number, last = first, order = 'a') => ({
  id: title,
  title,
  start: new Date(2027, 2, first, 12),
  end: first === last ? undefined : new Date(2027, 2, last + 1),
  order,
  item: undefined,
})

it('places entries of several days across these days, and other entries into free lines', () => {
  const week = weekOf('2027-03-10' as Day)
  const entries = [
    on('walk', 9),
    on('program', 5, 10, '0'),
    on('holiday', 11, 20, '0'),
    on('run', 12),
    on('past', 7),
    on('a rest', 9),
  ]
  const placed = placeEntries(week, entries.toSorted(compareEntries))
  expect(placed.map(({ entry, column, span, line }) => [entry.title, column, span, line])).toEqual([
    ['program', 0, 3, 0],
    ['holiday', 3, 4, 0],
    ['walk', 1, 1, 1],
    ['a rest', 1, 1, 2],
    ['run', 4, 1, 1],
  ])
})

it.each([
  ['2027-02-14', ['2027-02-01', '2027-02-08', '2027-02-15', '2027-02-22']],
  ['2027-03-31', ['2027-03-01', '2027-03-08', '2027-03-15', '2027-03-22', '2027-03-29']],
  ['2026-11-01', ['2026-10-26', '2026-11-02', '2026-11-09', '2026-11-16', '2026-11-23', '2026-11-30']],
])('shows the whole weeks of the month of %s, including days of other months', (day, mondays) => {
  expect(weeksIn(periodOf('month', day as Day)).map(([monday]) => monday)).toEqual(mondays)
})
