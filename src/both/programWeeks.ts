/** The weeks of a program, of training as of nutrition: seven days each, all numbered without a gap. */
export interface ProgramWeek<Task> {
  weekNumber: number
  weekDays: ProgramDay<Task>[]
}
interface ProgramDay<Task> {
  /** Counted from 1 over the whole program. */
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

/** One list for each day, in order. */
export const tasksByDay = <Task>(weeks: Weeks<Task>) => weeks.flatMap(tasksOf)

/** With one more week at the end; what is given stands on its days. */
export const addWeek = <Task>(weeks: Weeks<Task>, days: Task[][] = []): Weeks<Task> => [
  ...weeks,
  weekOf(weeks.length, days),
]

/** With a copy of one of its weeks at the end. */
export const copyWeek = <Task>(weeks: Weeks<Task>, index: number, copyTask: (task: Task) => Task) =>
  addWeek(
    weeks,
    tasksOf(weeks[index]!).map(tasks => tasks.map(copyTask)),
  )

export const deleteWeek = <Task>(weeks: Weeks<Task>, index: number): Weeks<Task> => [
  ...weeks.slice(0, index),
  ...weeks.slice(index + 1).map((week, at) => weekOf(index + at, tasksOf(week))),
]

/** Changes what stands on one day, counted from 0; a day that the program does not have changes nothing. */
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
