/**
 * A program can end with two special tasks: the announcement of the next program, and archiving the client. They are
 * stored on a day like all tasks, but their day depends on the length of the program. The functions of this file move
 * them when weeks are added or deleted.
 */
import type { DayTask } from '@/both/contract/programs'
import { changeDay, tasksByDay, type ProgramWeek } from '@/both/programWeeks'
import { dayCount } from '@/core/helpers/numbers'
import { t } from '@/i18n'

export type Weeks = ProgramWeek<DayTask>[]

/** What happens at the end of a program. Both tasks have to move when the number of weeks changes. */
export interface Following {
  /**
   * The name of the next program, and how many days before its start it is announced. `name` is undefined if the user
   * may not see the program: its announcement then keeps the stored name.
   */
  next?: { name?: string; daysBefore: number }
  archive?: { days: string }
}

const isSame = (one: DayTask, other: DayTask) => {
  if (one.type === 'nextProgramStart' && other.type === 'nextProgramStart')
    return one.cardioText === other.cardioText
  return one.type === 'archiveClient' && other.type === 'archiveClient' && one.days === other.days
}

/**
 * Makes sure that there is exactly one task of this type, on the given day, or none without `task`. Returns the same
 * weeks if nothing has to change.
 */
const settle = (weeks: Weeks, type: DayTask['type'], day: number, task?: DayTask) => {
  const found = tasksByDay(weeks).flatMap((tasks, at) =>
    tasks.filter(each => each.type === type).map(each => ({ each, at })),
  )
  const isSettled = found.length === 1 && task && found[0]!.at === day && isSame(found[0]!.each, task)
  if (isSettled) return weeks
  const without = found.reduce(
    (left, { each, at }) => changeDay(left, at, tasks => tasks.filter(other => other !== each)),
    weeks,
  )
  return task ? changeDay(without, day, tasks => [...tasks, task]) : without
}

/** Returns the name of the next program as stored in its announcement. */
export const nameOfNext = (weeks: Weeks) =>
  tasksByDay(weeks)
    .flat()
    .flatMap(task => (task.type === 'nextProgramStart' ? (task.cardioText ?? []) : []))[0]

/**
 * Moves the tasks at the end of a program to the right days. Call this after each change of the weeks or of these
 * settings.
 */
export const moveEndTasks = (weeks: Weeks, { next, archive }: Following) => {
  const length = 7 * weeks.length
  const announced = settle(
    weeks,
    'nextProgramStart',
    length - (next?.daysBefore ?? 0),
    next && {
      id: 'nextidProgram',
      type: 'nextProgramStart',
      title: t('library.nutrition.programs.NEXTPROGRAM'),
      cardioText: next.name ?? nameOfNext(weeks),
      updatedAt: new Date(),
    },
  )
  return settle(
    announced,
    'archiveClient',
    length - 1,
    archive && {
      id: 'archiveClient',
      type: 'archiveClient',
      title: t('library.nutrition.programs.ARCHIVEAFTER', { days: dayCount(Number(archive.days)) }),
      days: archive.days,
      updatedAt: new Date(),
    },
  )
}

/**
 * Replaces the task with the same id. It may be on another day by now, because weeks were added or deleted. If the task
 * was deleted, it is added to the given day, or to the last day of a shorter program.
 */
export const putTask = (weeks: Weeks, day: number, task: DayTask): Weeks => {
  const isIt = ({ id }: DayTask) => id === task.id
  const days = tasksByDay(weeks)
  const found = days[day]?.some(isIt) ? day : days.findIndex(tasks => tasks.some(isIt))
  return found < 0
    ? changeDay(weeks, Math.min(day, days.length - 1), tasks => [...tasks, task])
    : changeDay(weeks, found, tasks => tasks.map(each => (isIt(each) ? task : each)))
}
