import { expect, it } from 'vitest'
import type { Day } from '@/core/helpers/days'
import { dateForEndSessions, dateForStartSessions, listedDays, setFirstDay } from './sessionsList'

it.each([
  ['keeps the last day when the first one is earlier', '2027-01-10', '2026-12-01', '2027-01-10'],
  ['keeps it as well where nobody has chosen it', undefined, '2027-01-02', '2027-01-31'],
  ['begins anew behind the last day', '2027-01-31', '2027-03-01', '2027-03-31'],
])('%s', (_, chosenEnd, day, end) => {
  dateForStartSessions.set('2027-01-01' as Day)
  dateForEndSessions.set(chosenEnd as Day | undefined)
  setFirstDay(day as Day)
  expect(listedDays()).toEqual({ start: day, end })
})
