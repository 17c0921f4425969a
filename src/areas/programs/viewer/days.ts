import type { DayTask } from '@/both/contract/programs'
import { daysBetween } from '@/both/days'
import { dayAfter, type Day } from '@/core/helpers/days'

export interface ProgramDayEntry {
  /** The index of the day in the whole program, so the second week begins with 7. */
  index: number
  /** Undefined if the program is shown by weeks. */
  date?: Day
  tasks: readonly DayTask[]
}
export interface DayGroup {
  /** The number of the week, or the month as "2027-01". */
  key: string
  days: ProgramDayEntry[]
}

/** Groups the days of a program by weeks or, if `start` is given, by months. `start` is the date of the first day. */
export const groupDays = (days: readonly (readonly DayTask[])[], start?: Day) => {
  const groups: DayGroup[] = []
  days.forEach((tasks, index) => {
    const date = start && dayAfter(start, index)
    const key = date?.slice(0, 7) ?? String(Math.floor(index / 7) + 1)
    if (groups.at(-1)?.key !== key) groups.push({ key, days: [] })
    groups.at(-1)!.days.push({ index, date, tasks })
  })
  return groups
}

/**
 * Merges several programs into one list of days. The programs may start on different days. On each day, the tasks are in
 * the order in which the programs start.
 */
export const mergePrograms = <Task>(
  programs: readonly { readonly start?: Day; readonly days: readonly (readonly Task[])[] }[],
) => {
  const inOrder = [...programs].sort((one, other) => (one.start ?? '').localeCompare(other.start ?? ''))
  const start = inOrder[0]?.start
  const merged: Task[][] = []
  for (const program of inOrder) {
    const offset = start && program.start ? daysBetween(start, program.start) : 0
    program.days.forEach((tasks, index) => {
      while (merged.length <= offset + index) merged.push([])
      merged[offset + index]!.push(...tasks)
    })
  }
  return { start, days: merged }
}
