/**
 * A program can end with two special tasks: announcing the next program, and archiving the client. These end tasks are
 * stored on a day like all tasks, but their day depends on the length of the program. `moveEndTasks` moves them to the
 * right days when weeks are added or deleted.
 */
import type { DayTask } from '@/both/contract/programs'
import { changeDay, tasksByDay, type ProgramWeek } from '@/both/programWeeks'
import { dayCount } from '@/core/helpers/numbers'
import { t } from '@/i18n'

export type Weeks = ProgramWeek<DayTask>[]

/** The settings for two tasks at the end of a program: announcing the next program, and archiving the client. */
export interface EndTaskSettings {
  /**
   * The name of the next program, and how many days before its start the client is informed. `name` is undefined if the
   * user may not see the next program. The task that announces the next program then keeps the stored name.
   */
  next?: { name?: string; daysBefore: number }
  archive?: { days: string }
}

const hasSameText = (one: DayTask, other: DayTask) => {
  if (one.type === 'nextProgramStart' && other.type === 'nextProgramStart')
    return one.cardioText === other.cardioText
  return one.type === 'archiveClient' && other.type === 'archiveClient' && one.days === other.days
}

/**
 * Removes all tasks of the given type. If there is a `task`, adds it to the given day. Returns the same `weeks` if
 * nothing changes.
 */
const setEndTask = (weeks: Weeks, type: DayTask['type'], day: number, task?: DayTask) => {
  const existing = tasksByDay(weeks).flatMap((tasks, at) =>
    tasks.filter(each => each.type === type).map(each => ({ each, at })),
  )
  const isUnchanged =
    existing.length === 1 && task && existing[0]!.at === day && hasSameText(existing[0]!.each, task)
  if (isUnchanged) return weeks
  const without = existing.reduce(
    (left, { each, at }) => changeDay(left, at, tasks => tasks.filter(other => other !== each)),
    weeks,
  )
  return task ? changeDay(without, day, tasks => [...tasks, task]) : without
}

/** Returns the name of the next program, as stored in the task that announces it. */
export const nextProgramName = (weeks: Weeks) =>
  tasksByDay(weeks)
    .flat()
    .flatMap(task => (task.type === 'nextProgramStart' ? (task.cardioText ?? []) : []))[0]

/**
 * Adds, moves or removes the tasks that announce the next program and archive the client, so that these tasks match the
 * settings. Call this after each change of the weeks or of the settings.
 */
export const moveEndTasks = (weeks: Weeks, { next, archive }: EndTaskSettings) => {
  const length = 7 * weeks.length
  const announced = setEndTask(
    weeks,
    'nextProgramStart',
    length - (next?.daysBefore ?? 0),
    next && {
      id: 'nextidProgram',
      type: 'nextProgramStart',
      title: t('library.nutrition.programs.NEXTPROGRAM'),
      cardioText: next.name ?? nextProgramName(weeks),
      updatedAt: new Date(),
    },
  )
  return setEndTask(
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
 * Replaces the task that has the same id as `task`, even if this task is now on another day. If there is no such task,
 * adds `task` to the given day, or to the last day if the program is shorter.
 */
export const putTask = (weeks: Weeks, day: number, task: DayTask): Weeks => {
  const isSameTask = ({ id }: DayTask) => id === task.id
  const days = tasksByDay(weeks)
  const currentDay = days[day]?.some(isSameTask) ? day : days.findIndex(tasks => tasks.some(isSameTask))
  return currentDay < 0
    ? changeDay(weeks, Math.min(day, days.length - 1), tasks => [...tasks, task])
    : changeDay(weeks, currentDay, tasks => tasks.map(each => (isSameTask(each) ? task : each)))
}
