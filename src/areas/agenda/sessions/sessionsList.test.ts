import { expect, it } from 'vitest'
import type { Day } from '@/core/helpers/days'
import { dateForEndSessions, dateForStartSessions, listedDays, setFirstDay } from './sessionsList'

it.each([
  ['keeps the chosen last day if the new first day is before it', '2027-01-10', '2026-12-01', '2027-01-10'],
  ['keeps the default last day if the new first day is before it', undefined, '2027-01-02', '2027-01-31'],
  [
    'resets the last day to its default if the new first day is after it',
    '2027-01-31',
    '2027-03-01',
    '2027-03-31',
  ],
])('%s', (_, chosenEnd, day, end) => {
  dateForStartSessions.set('2027-01-01' as Day)
  dateForEndSessions.set(chosenEnd as Day | undefined)
  setFirstDay(day as Day)
  expect(listedDays()).toEqual({ start: day, end })
})
