import type { DayTask } from '@/both/contract/programs'
import { dayAfter, dayToStore, type Day } from '@/core/helpers/days'

export interface ProgramDayEntry {
  /** From 0. */
  index: number
  /** Unless the program is read by its weeks. */
  date?: Day
  tasks: readonly DayTask[]
}
export interface DayGroup {
  /** The week's number, or the month as 2027-01. */
  key: string
  days: ProgramDayEntry[]
}

/** Each day of a program: by weeks or, from a first day on, by the months of the calendar. */
export const daysOf = (days: readonly (readonly DayTask[])[], start?: Day) => {
  const groups: DayGroup[] = []
  days.forEach((tasks, index) => {
    const date = start && dayAfter(start, index)
    const key = date?.slice(0, 7) ?? String(Math.floor(index / 7) + 1)
    if (groups.at(-1)?.key !== key) groups.push({ key, days: [] })
    groups.at(-1)!.days.push({ index, date, tasks })
  })
  return groups
}

const daysBetween = (from: Day, to: Day) =>
  (dayToStore(to).getTime() - dayToStore(from).getTime()) / (24 * 3_600_000)

/** Lays programs over each other, each from its own first day on; what began earlier stands first on each day. */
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
