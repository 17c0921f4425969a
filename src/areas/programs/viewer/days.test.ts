import { expect, it } from 'vitest'
import type { CalEvent } from '@/both/contract/calEvents'
import type { ProgramOfClient } from '@/both/contract/clients'
import type { DayTask } from '@/both/contract/programs'
import { addWeek, tasksByDay } from '@/both/programWeeks'
import type { Day } from '@/core/helpers/days'
import { groupDays, mergePrograms } from './days'
import { tasksOnCalendar } from './calendarTasks'

it('groups the days of a program by weeks or, with a first day, by months', () => {
  const weeks = addWeek(addWeek<DayTask>([]))
  const shape = (start?: string) =>
    groupDays(tasksByDay(weeks), start as Day).map(({ key, days }) => [key, days.length, days[0]!.date])
  expect(shape()).toEqual([
    ['1', 7, undefined],
    ['2', 7, undefined],
  ])
  expect(shape('2026-12-30')).toEqual([
    ['2026-12', 2, '2026-12-30'],
    ['2027-01', 12, '2027-01-01'],
  ])
})

it('shows the tasks of a client’s program on the days to which the trainer has moved them', () => {
  const noon = (day: number) => new Date(2027, 0, day, 12)
  const event = (_id: string, day: number, more = {}) =>
    ({ _id, type: 'cardio', title: _id, date: noon(day), idClientProgram: 'own', ...more }) as CalEvent
  const events = [
    event('moved', 6),
    event('first', 4),
    event('of another program', 5, { idClientProgram: 'other' }),
    event('message', 5, { type: 'programMsg', msgText: 'Not yet' }),
    event('after it was taken off', 8),
  ]
  const program = { idClientProgram: 'own', startDate: noon(4), endDate: noon(7) } as ProgramOfClient
  expect(tasksOnCalendar(events, program).map(tasks => tasks.map(({ title }) => title))).toEqual([
    ['first'],
    [],
    ['moved'],
  ])
})

it('merges the programs of a group by date, the program that starts first at the top', () => {
  const program = (start: string, name: string, length: number) => ({
    start: start as Day,
    days: Array.from({ length }, (_, at) => [`${name}${at + 1}`]),
  })
  const merge = (...programs: ReturnType<typeof program>[]) => {
    const { start, days } = mergePrograms(programs)
    return [start, days.map(tasks => tasks.join('+')).join(' ')]
  }
  expect(merge(program('2027-03-29', 'b', 3), program('2027-03-27', 'a', 3))).toEqual([
    '2027-03-27',
    'a1 a2 a3+b1 b2 b3',
  ])
  expect(merge(program('2027-01-01', 'a', 2), program('2027-01-01', 'b', 3))[1]).toBe('a1+b1 a2+b2 b3')
  expect(merge(program('2027-01-01', 'a', 2), program('2027-01-05', 'b', 1))[1]).toBe('a1 a2   b1')
})
