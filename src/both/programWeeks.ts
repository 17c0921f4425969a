/** A week of a training or nutrition program. Weeks have seven days, and are numbered without gaps. */
export interface ProgramWeek<Task> {
  weekNumber: number
  weekDays: ProgramDay<Task>[]
}
interface ProgramDay<Task> {
  /** Counted from 1 through the whole program. */
  dayNumber: number
  dayTasks: Task[]
}
type Weeks<Task> = ProgramWeek<Task>[]

const weekOf = <Task>(index: number, days: Task[][]): ProgramWeek<Task> => ({
  weekNumber: index + 1,
  weekDays: Array.from({ length: 7 }, (_, at) => ({
    dayNumber: 7 * index + at + 1,
    dayTasks: days[at] ?? [],
  })),
})
const tasksOf = <Task>({ weekDays }: ProgramWeek<Task>) => weekDays.map(({ dayTasks }) => dayTasks)

/** Returns a list of tasks for each day of the program. */
export const tasksByDay = <Task>(weeks: Weeks<Task>) => weeks.flatMap(tasksOf)

/** Adds a week at the end, with the given tasks for each day. */
export const addWeek = <Task>(weeks: Weeks<Task>, days: Task[][] = []): Weeks<Task> => [
  ...weeks,
  weekOf(weeks.length, days),
]

/** Adds a copy of a week at the end. */
export const copyWeek = <Task>(weeks: Weeks<Task>, index: number, copyTask: (task: Task) => Task) =>
  addWeek(
    weeks,
    tasksOf(weeks[index]!).map(tasks => tasks.map(copyTask)),
  )

export const deleteWeek = <Task>(weeks: Weeks<Task>, index: number): Weeks<Task> => [
  ...weeks.slice(0, index),
  ...weeks.slice(index + 1).map((week, at) => weekOf(index + at, tasksOf(week))),
]

/** Changes the tasks of one day. `day` is counted from 0. Does nothing if the program has no such day. */
export const changeDay = <Task>(
  weeks: Weeks<Task>,
  day: number,
  edit: (tasks: Task[]) => Task[],
): Weeks<Task> =>
  weeks.map((week, index) => {
    if (index !== Math.floor(day / 7)) return week
    const weekDays = week.weekDays.map((each, at) =>
      at === day % 7 ? { ...each, dayTasks: edit(each.dayTasks) } : each,
    )
    return { ...week, weekDays }
  })
