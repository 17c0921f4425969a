import { expect, it } from 'vitest'
import { addWeek, changeDay, copyWeek, deleteWeek, tasksByDay, type ProgramWeek } from './programWeeks'

/** Four weeks, each with one task on its first day. */
const weeks = ['a', 'b', 'c', 'd'].reduce<ProgramWeek<string>[]>((all, task) => addWeek(all, [[task]]), [])
const shape = (of: ProgramWeek<string>[]) =>
  of.map(({ weekNumber, weekDays }) => [weekNumber, weekDays[0]!.dayNumber, weekDays[6]!.dayNumber])

it('numbers weeks and days without gaps after weeks were added, copied and deleted', () => {
  const copied = copyWeek(deleteWeek(weeks, 1), 0, task => task.toUpperCase())
  expect(shape(copied)).toEqual([
    [1, 1, 7],
    [2, 8, 14],
    [3, 15, 21],
    [4, 22, 28],
  ])
  expect(tasksByDay(copied).flat()).toEqual(['a', 'c', 'd', 'A'])
})

it('changes a day by its index, and does nothing if there is no such day', () => {
  const changed = changeDay(weeks, 9, tasks => [...tasks, 'new'])
  expect(changed[1]!.weekDays[2]).toEqual({ dayNumber: 10, dayTasks: ['new'] })
  expect(changeDay(weeks, 28, () => ['new'])).toEqual(weeks)
})
