/**
 * Merges edits of the weeks of a program by different users. `edits.ts` calls `mergeWeeks`. Weeks have no ids, so they
 * are recognized by their tasks. If one user moves a task and another user edits it, the result has both changes.
 * `Versions` contains a value three times: as it is stored, as it was when the user began to edit, and as the user has
 * edited it.
 */
import type { WorkoutCopy } from './contract/workouts'
import { isRecord } from './frozen'
import { groupBy } from './groupBy'
import { mergeEntries } from './mergeEntries'
import { isSame } from './sameness'
import { addWeek, changeDay, tasksByDay, type ProgramWeek } from './programWeeks'

interface Task {
  readonly id?: string
  readonly type?: string
}
type Days = readonly (readonly Task[])[]
type Versions<T> = [stored: T, start: T, edited: T]
/**
 * Merges the versions of a value as a whole, for example by asking the user. `name` identifies the value in the
 * question.
 */
type MergeWhole = <T>(versions: Versions<T>, name: string) => T

const isWeek = (member: unknown): member is ProgramWeek<Task> =>
  isRecord(member) && Array.isArray(member.weekDays) && member.weekDays.length === 7
export const areWeeks = (versions: readonly unknown[]): versions is Versions<ProgramWeek<Task>[]> =>
  versions.every(weeks => Array.isArray(weeks) && weeks.length > 0 && weeks.every(isWeek))

/**
 * The types of tasks that belong to the end of a program. They keep their distance from the end when weeks are added.
 */
const ENDINGS = ['nextProgramStart', 'archiveClient']
const isAtEnd = ({ type = '' }: Task) => ENDINGS.includes(type)
interface Ending {
  task: Task
  fromEnd: number
}
/**
 * Returns `known` if `ending` has the same effect. When a week is added, the editor writes the task again, with a new
 * `updatedAt` and a title in the user's language, although the user has not edited the task.
 */
const ignoreMove = (known?: Ending, ending?: Ending) => {
  const effectOf = (of?: Ending) =>
    of && { ...of, task: { ...of.task, id: undefined, title: undefined, updatedAt: undefined } }
  return isSame(effectOf(known), effectOf(ending)) ? known : ending
}
const endingsOf = (weeks: ProgramWeek<Task>[]) =>
  new Map(
    tasksByDay(weeks).flatMap((tasks, day) =>
      tasks.filter(isAtEnd).map(task => [task.type!, { task, fromEnd: 7 * weeks.length - day }] as const),
    ),
  )
const daysOf = ({ weekDays }: ProgramWeek<Task>): Days =>
  weekDays.map(({ dayTasks }) => dayTasks.filter(task => !isAtEnd(task)))

const idsOf = (week: ProgramWeek<Task>) => daysOf(week).flatMap(tasks => tasks.flatMap(({ id }) => id ?? []))

/**
 * Returns the days of each week by a key that is the same in all versions: the index that the week has in `start`.
 * Weeks are recognized by the ids of their tasks. Keys of new weeks contain `whose`, so that the new weeks of two users
 * have different keys.
 */
const weeksByKey = (weeks: ProgramWeek<Task>[], start: ProgramWeek<Task>[], whose: string) => {
  const before = start.map(week => new Set(idsOf(week)))
  const startIndexes = weeks.map(() => -1)
  weeks
    .flatMap((week, index) => {
      const ids = idsOf(week)
      return before.map((had, at) => ({ index, at, common: ids.filter(id => had.has(id)).length }))
    })
    .filter(({ common }) => common)
    .sort(
      (one, other) =>
        other.common - one.common || Math.abs(one.index - one.at) - Math.abs(other.index - other.at),
    )
    .forEach(({ index, at }) => {
      if (startIndexes[index]! < 0 && !startIndexes.includes(at)) startIndexes[index] = at
    })
  startIndexes.forEach((at, index) => {
    const next = index ? startIndexes[index - 1]! + 1 : 0
    if (at < 0 && next < start.length && !startIndexes.includes(next)) startIndexes[index] = next
    else if (at < 0) startIndexes[index] = start.length + index
  })
  return new Map(
    weeks.map((week, index) => {
      const at = startIndexes[index]!
      return [at < start.length ? `${at}` : `${whose} ${index}`, daysOf(week)]
    }),
  )
}

const mergeDay = (versions: Versions<readonly Task[]>, mergeWhole: MergeWhole): readonly Task[] => {
  const byId = (tasks: readonly Task[]) => new Map(tasks.map(task => [task.id ?? '', task]))
  const lists = versions.map(byId) as Versions<Map<string, Task>>
  const areKnown = lists.every((list, at) => list.size === versions[at]!.length && !list.has(''))
  return areKnown
    ? mergeEntries(lists, mergeWhole<Task | undefined>).flatMap(task => task ?? [])
    : mergeWhole(versions, 'day')
}

interface WorkoutTask {
  readonly title: string
  readonly workout: WorkoutCopy
}
const isWorkout = (task: unknown) => isRecord(task) && task.type === 'workout'
export const areWorkouts = <T>(versions: Versions<T>): versions is Versions<T & WorkoutTask> =>
  versions.every(isWorkout)

const contentOf = ({ workout: { name, description, mode, exercises } }: WorkoutTask) => ({
  name,
  description,
  mode,
  exercises,
})
type Content = ReturnType<typeof contentOf>

/**
 * Merges two edits of a workout in a program. Only the fields in `Content` can have conflicts. All other fields are
 * taken from the edited version.
 */
export const mergeWorkouts = <T extends WorkoutTask>(
  versions: Versions<T>,
  merge: (contents: Versions<Content>) => Content,
): T => {
  const [now, , after] = versions
  const workout = merge(versions.map(contentOf) as Versions<Content>)
  const { title } = workout.name === now.workout.name ? now : after
  return { ...after, title, workout: { ...after.workout, ...workout } }
}

/**
 * Returns the tasks by their ids. Leaves out tasks with the same id as another task. Old programs can contain such
 * tasks.
 */
const tasksById = (weeks: ProgramWeek<Task>[]) => {
  const known = tasksByDay(weeks)
    .flat()
    .filter(task => task.id && !isAtEnd(task))
  return new Map(
    groupBy(known, ({ id }) => id!).flatMap(([task, ...others]) => (others.length ? [] : [[task.id!, task]])),
  )
}

/** Merges the content of each task, even if a user has moved the task to another day. */
const mergeTasks = (versions: Versions<ProgramWeek<Task>[]>, mergeWhole: MergeWhole) => {
  const tasks = versions.map(tasksById) as Versions<Map<string, Task>>
  const ids = [...tasks[0].keys()].filter(id => tasks.every(version => version.has(id)))
  const joined = new Map(
    ids.map(id => [id, mergeWhole(tasks.map(version => version.get(id)!) as Versions<Task>, id)]),
  )
  return versions.map(weeks =>
    weeks.map(week => ({
      ...week,
      weekDays: week.weekDays.map(day => ({
        ...day,
        dayTasks: day.dayTasks.map(task => joined.get(task.id ?? '') ?? task),
      })),
    })),
  ) as typeof versions
}

/** Merges two edits of the weeks of a program. */
export const mergeWeeks = (all: Versions<ProgramWeek<Task>[]>, mergeWhole: MergeWhole) => {
  const versions = mergeTasks(all, mergeWhole)
  const [stored, start, edited] = versions
  const weeks: Versions<Map<string, Days>> = [
    weeksByKey(stored, start, 'theirs'),
    weeksByKey(start, start, ''),
    weeksByKey(edited, start, 'mine'),
  ]
  const merged = mergeEntries(weeks, (days): Days | undefined => {
    const [storedDays, startDays, editedDays] = days
    return storedDays && startDays && editedDays
      ? storedDays.map((tasks, at) => mergeDay([tasks, startDays[at]!, editedDays[at]!], mergeWhole))
      : mergeWhole(days, 'weeks')
  }).flatMap(week => (week ? [week] : []))
  // If no week is left, this is a conflict: each user has deleted the weeks that the other user kept.
  if (!merged.length) return mergeWhole(versions, 'weeks')
  const numbered = merged.reduce<ProgramWeek<Task>[]>(
    (all, week) =>
      addWeek(
        all,
        week.map(tasks => [...tasks]),
      ),
    [],
  )
  const [storedEndings, startEndings, editedEndings] = versions.map(endingsOf)
  return ENDINGS.reduce((all, type) => {
    const atStart = startEndings!.get(type)
    const inStored = ignoreMove(atStart, storedEndings!.get(type))
    const inEdited = ignoreMove(inStored, ignoreMove(atStart, editedEndings!.get(type)))
    const ending = mergeWhole([inStored, atStart, inEdited], type)
    return ending ? changeDay(all, 7 * all.length - ending.fromEnd, tasks => [...tasks, ending.task]) : all
  }, numbered)
}
