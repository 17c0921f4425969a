/**
 * The maximum sizes of documents. Lengths are in characters of the encoded text. The page warns users before they
 * exceed a limit, and the server refuses larger documents. An edited document is sent together with the document as it
 * was before the edit, so two documents must fit into one message.
 */
import { encode } from './codec'
import { tasksByDay, type ProgramWeek } from './programWeeks'

/**
 * The part of `LONGEST_WORKOUT` or `LONGEST_PROGRAM` that is reserved for the description and other texts. The
 * exercises or weeks can use the rest.
 */
const LONGEST_TEXTS = 30_000
export const LONGEST_WORKOUT = 200_000
export const LONGEST_ITEMS = LONGEST_WORKOUT - LONGEST_TEXTS
export const MOST_ITEMS = 500
export const LONGEST_PROGRAM = 1_500_000
/** Five years. */
export const MOST_WEEKS = 260
export const MOST_TASKS = 2000
export const MOST_TASKS_A_DAY = 100

export const isTooLong = (whole: unknown, most: number) => encode(whole).length > most

export const hasTooManyTasks = (weeks: readonly ProgramWeek<unknown>[]) => {
  const days = tasksByDay([...weeks])
  return days.flat().length > MOST_TASKS || days.some(tasks => tasks.length > MOST_TASKS_A_DAY)
}
export const isProgramTooLarge = (weeks: readonly ProgramWeek<unknown>[]) =>
  weeks.length > MOST_WEEKS || hasTooManyTasks(weeks) || isTooLong(weeks, LONGEST_PROGRAM - LONGEST_TEXTS)

export const LONGEST_PLAN = 400_000
export const MOST_MEALS = 50
export const MOST_OPTIONS = 30
export const MOST_FOODS = 200
export const MOST_RECIPES = 30

/** The maximum number of rows on one page of a list. */
export const LONGEST_PAGE = 1000
/** The maximum number of clients in one subscription to `noTasksOfClients`. */
export const MOST_FOLLOWED = 200
