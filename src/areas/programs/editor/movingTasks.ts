import type { DayTask } from '@/both/contract/programs'
import { changeDay, tasksByDay, type ProgramWeek } from '@/both/programWeeks'
import { dayCount } from '@/core/helpers/numbers'
import { t } from '@/i18n'

export type Weeks = ProgramWeek<DayTask>[]

/** What follows a program: both stand at its end, wherever that is. */
export interface Following {
  /**
   * The name of the next program, and how many days before its start it is announced. Not everybody may see a colleague's:
   * it goes on to be called as it was.
   */
  next?: { name?: string; daysBefore: number }
  archive?: { days: string }
}

const isSame = (one: DayTask, other: DayTask) => {
  if (one.type === 'nextProgramStart' && other.type === 'nextProgramStart')
    return one.cardioText === other.cardioText
  return one.type === 'archiveClient' && other.type === 'archiveClient' && one.days === other.days
}

/** Leaves exactly one task of the type, on the wanted day, or none; one that stands right stays as it is. */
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

/** As it is called where it is announced. */
export const nameOfNext = (weeks: Weeks) =>
  tasksByDay(weeks)
    .flat()
    .flatMap(task => (task.type === 'nextProgramStart' ? (task.cardioText ?? []) : []))[0]

/** To be called after every change of the weeks, and of what follows. */
export const withFollowing = (weeks: Weeks, { next, archive }: Following) => {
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
 * In the place of the one with the same id: it may stand on another day since weeks have come or gone. One that is gone is
 * put at the end of its day, or of the last one.
 */
export const putTask = (weeks: Weeks, day: number, task: DayTask): Weeks => {
  const isIt = ({ id }: DayTask) => id === task.id
  const days = tasksByDay(weeks)
  const found = days[day]?.some(isIt) ? day : days.findIndex(tasks => tasks.some(isIt))
  return found < 0
    ? changeDay(weeks, Math.min(day, days.length - 1), tasks => [...tasks, task])
    : changeDay(weeks, found, tasks => tasks.map(each => (isIt(each) ? task : each)))
}
