import { expect, it } from 'vitest'
import type { DayTask } from '@/both/contract/programs'
import { addWeek } from '@/both/programWeeks'
import type { Day } from '@/core/helpers/days'
import { daysOf } from './days'

it('lists a program by its weeks, or by the months that it touches', () => {
  const weeks = addWeek(addWeek<DayTask>([]))
  const shape = (start?: string) =>
    daysOf(weeks, start as Day).map(({ key, days }) => [key, days.length, days[0]!.date])
  expect(shape()).toEqual([
    ['1', 7, undefined],
    ['2', 7, undefined],
  ])
  expect(shape('2026-12-30')).toEqual([
    ['2026-12', 2, '2026-12-30'],
    ['2027-01', 12, '2027-01-01'],
  ])
})
