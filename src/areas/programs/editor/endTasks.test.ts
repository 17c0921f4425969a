import { expect, it } from 'vitest'
import type { DayTask } from '@/both/contract/programs'
import { addWeek, changeDay, copyWeek, deleteWeek, tasksByDay } from '@/both/programWeeks'
import { useTexts } from '@/i18n/testing'
import { putTask, moveEndTasks, type EndTaskSettings, type Weeks } from './endTasks'

const endTaskSettings: EndTaskSettings = { next: { name: 'More', daysBefore: 2 }, archive: { days: '5' } }
const run: DayTask = { id: 'run', type: 'cardio', title: 'Run', activity: 'Running' }
const weeks = moveEndTasks(addWeek(addWeek<DayTask>([], [[run]])), endTaskSettings)
/** Returns each task with its day, counted from 1. */
const days = (of: Weeks) =>
  tasksByDay(of).flatMap((tasks, at) => tasks.map(({ type }) => `${type} ${at + 1}`))

it.each([
  ['a week is added', (of: Weeks) => addWeek(of), 'nextProgramStart 20', 'archiveClient 21'],
  [
    'the last week is copied',
    (of: Weeks) => copyWeek(of, 1, task => ({ ...task, id: 'copy' })),
    'nextProgramStart 20',
    'archiveClient 21',
  ],
  ['the last week is deleted', (of: Weeks) => deleteWeek(of, 1), 'nextProgramStart 6', 'archiveClient 7'],
])('moves the end tasks to the new last days when %s', (_, change, next, archive) => {
  expect(days(moveEndTasks(change(weeks), endTaskSettings))).toEqual(['cardio 1', next, archive])
})

it('updates the task that announces the next program, and returns the same weeks if nothing has changed', () => {
  expect(moveEndTasks(weeks, endTaskSettings)).toBe(weeks)
  const other = moveEndTasks(weeks, { next: { name: 'Other', daysBefore: 7 } })
  expect(days(other)).toEqual(['cardio 1', 'nextProgramStart 8'])
  expect(tasksByDay(other)[7]).toMatchObject([{ id: 'nextidProgram', cardioText: 'Other' }])
  const hidden = moveEndTasks(addWeek(other), { next: { daysBefore: 7 } })
  expect(tasksByDay(hidden)[14]).toMatchObject([{ cardioText: 'Other' }])
  const busier = changeDay(weeks, 13, tasks => [...tasks, run])
  expect(moveEndTasks(busier, endTaskSettings)).toBe(busier)
})

it.each([
  ['es', '1', 'Archivar al cliente 1 día después'],
  ['en', '2', 'Archive the client 2 days later'],
] as const)('names the day of archiving in the title (%s, days: %s)', (language, days, title) => {
  useTexts(language)
  const [task] = tasksByDay(moveEndTasks(addWeek([]), { archive: { days } }))[6]!
  expect(task!.title).toBe(title)
})

it('saves an edited task on the last day if its week was deleted in the meantime', () => {
  const longer = { ...run, title: 'Longer' }
  const [week] = addWeek<DayTask>([], [[], [run]])
  expect(tasksByDay(putTask([week!], 8, longer))[1]).toEqual([longer])
  expect(tasksByDay(putTask(addWeek([]), 8, longer))[6]).toEqual([longer])
})
