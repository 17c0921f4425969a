import { expect, it } from 'vitest'
import type { Day } from '@/core/helpers/days'
import { periodOf, type PeriodName } from './periods'

it.each<[PeriodName, string, string | undefined, string]>([
  ['today', '2027-03-28', '2027-03-28', '2027-03-28'],
  ['yesterday', '2027-01-01', '2026-12-31', '2026-12-31'],
  ['lastMonday', '2027-01-04', '2027-01-04', '2027-01-04'],
  ['lastMonday', '2027-01-03', '2026-12-28', '2027-01-03'],
  ['lastFirstOfMonth', '2027-05-15', '2027-05-01', '2027-05-15'],
  ['lastTrimester', '2027-05-15', '2027-04-01', '2027-05-15'],
  ['lastTrimester', '2027-01-03', '2027-01-01', '2027-01-03'],
  ['lastTrimester', '2027-12-31', '2027-10-01', '2027-12-31'],
  ['lastFirstOfJanuary', '2027-05-15', '2027-01-01', '2027-05-15'],
  ['lastSevenDays', '2027-03-31', '2027-03-25', '2027-03-31'],
  ['future', '2027-05-15', '2027-05-15', '2028-05-15'],
  ['all', '2027-05-15', undefined, '2027-05-15'],
])('the period "%s" on %s is from %s to %s', (name, day, from, to) => {
  expect(periodOf(name, day as Day)).toEqual({ from, to })
})
