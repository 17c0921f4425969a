import { isRecord } from './frozen'
import { joinMembers } from './joinMembers'
import { areMeals, mergeMeals } from './mealOptions'
import { tasksByDay } from './programWeeks'
import { holds, isSame } from './sameness'
import { areWeeks, areWorkouts, mergeWeeks, mergeWorkouts } from './weekEdits'
import { areItems, mergeItems, namedParts } from './workoutEdits'

export { isSame }

/** What is stored now, what somebody began with, and what that person made of it. */
type Versions<T = unknown> = [stored: T, start: T, edited: T]
type Parts = Map<string, unknown>

/** What the members of stored lists are known by. */
const KEYS = ['_id', 'id', 'exerciseId', 'supersetExerciseId', 'blockId', 'mealId', 'position', 'question']
export const keyOf = (member: unknown) => {
  if (!isRecord(member)) return member
  const key = KEYS.map(key => member[key]).find(key => key !== undefined)
  return typeof key === 'number' ? String(key) : key
}

const membersOf = (list: unknown) => {
  if (!Array.isArray(list)) return undefined
  const members = new Map(list.map(member => [keyOf(member), member]))
  const areKnown = members.size === list.length && [...members.keys()].every(key => typeof key === 'string')
  return areKnown ? (members as Parts) : undefined
}

const isComplete = (versions: (Parts | undefined)[]): versions is Versions<Parts> => versions.every(Boolean)

/** A food's quantity, measure and values only make sense together, and so do the place of an exercise and its series. */
const isWhole = (path: readonly string[]) => path.at(-2) === 'foodInTheMeal' || path.at(-1) === 'stands'

/** Texts that only gave way to others may be a first and a last, which belong together. */
const mayBePair = ([stored, start, edited]: Versions<Parts>) =>
  stored.size === start.size && start.size === edited.size && ![...stored.values()].some(isRecord)

/** Ids that every save gives anew do not tell which members are the same. An edit may have replaced them all. */
const keepIds = ([stored, start]: Versions<Parts>) =>
  !stored.size || !start.size || [...stored.keys()].some(key => start.has(key))

/** What a path leads on to by ids, which may stand deeper. */
const partsIn = (whole: unknown) => {
  const versions = [whole]
  if (areItems(versions)) return namedParts(versions[0] ?? [])
  return areWeeks(versions) ? tasksByDay(versions[0]).flat() : whole
}

/** What a path leads through, from the outside in. */
export const partsAlong = (whole: unknown, path: readonly string[]) => {
  let part = whole
  return path.map(key => {
    const holder = partsIn(part)
    if (Array.isArray(holder)) part = holder.find(member => keyOf(member) === key) ?? holder[Number(key)]
    else part = isRecord(holder) ? holder[key] : undefined
    return part
  })
}

export interface Clash {
  /** The names of the fields, from the outside in; members of lists stand there by their ids. */
  path: readonly string[]
  theirs: unknown
  mine: unknown
}

/**
 * Applies to what is stored the difference between `start` and `edited`. What was left out disappears; what
 * neither of them names stays, and so does what others have changed meanwhile. Where both have changed the same,
 * `settle` gives the value. A list whose members have no ids is one value.
 */
export const mergeEdit = <T extends object>(
  stored: T,
  start: object,
  edited: object,
  settle: (clash: Clash) => unknown,
) => {
  const mergeParts = (versions: Versions<Parts>, path: readonly string[]) =>
    joinMembers(versions, (parts, key) => [key, merge(parts, [...path, key])] as const)

  const mergeFields = <Part extends object>(versions: Versions<Part>, path: readonly string[]) => {
    const fields = versions.map(part => new Map(Object.entries(part))) as Versions<Parts>
    return Object.fromEntries(mergeParts(fields, path)) as Part
  }

  /** Of a program. */
  const mergeTask = <Task>(versions: Versions<Task>, path: readonly string[]): Task => {
    const [now, before, after] = versions
    if (isSame(after, before) || isSame(after, now)) return now
    if (isSame(now, before)) return after
    if (areWorkouts(versions))
      return mergeWorkouts(versions, workouts => mergeFields(workouts, [...path, 'workout']))
    return settle({ path, theirs: now, mine: after }) as Task
  }

  const merge = (versions: Versions, path: readonly string[]): unknown => {
    const [now, before, after] = versions
    if (isSame(after, before) || isSame(after, now)) return now
    if (areMeals(versions)) return mergeMeals(versions, meals => mergeFields(meals, path))
    if (isRecord(now) && isRecord(after) && !isWhole(path))
      return mergeFields([now, isRecord(before) ? before : {}, after], path)
    if (isSame(now, before)) return after
    if (areItems(versions)) return mergeItems(versions, parts => merge(parts, path) as (typeof parts)[0])
    if (areWeeks(versions)) return mergeWeeks(versions, (tasks, name) => mergeTask(tasks, [...path, name]))
    const lists = [now, before ?? [], after].map(membersOf)
    if (isComplete(lists) && keepIds(lists) && !mayBePair(lists)) {
      const members = mergeParts(lists, path).flatMap(([, member]) => (member === undefined ? [] : [member]))
      // A meal keeps an option, and a form a question: each of them has kept another one.
      if (members.length || !['option', 'questions'].includes(path.at(-1)!)) return members
    }
    return holds(now, before) ? after : settle({ path, theirs: now, mine: after })
  }

  return merge([stored, start, edited], []) as T
}
