/**
 * Merges edits of the same document by different users. `mergeEdit` compares three versions of the document: as it is
 * stored, as it was when the user began to edit, and as the user has edited it. It applies the user's changes to the
 * stored version, and keeps the changes of others. If two users have changed the same value, the caller decides which
 * value is kept. The page uses `mergeEdit` for forms and drafts, and the server uses it to save edits. Workouts, weeks
 * and meals have their own rules, in the imported files.
 */
import { isRecord } from './frozen'
import { mergeEntries } from './mergeEntries'
import { areMeals, mergeMeals } from './mealOptions'
import { tasksByDay } from './programWeeks'
import { matchesPart, isSame } from './sameness'
import { areWeeks, areWorkouts, mergeWeeks, mergeWorkouts } from './weekEdits'
import { areItems, mergeItems, namedParts } from './workoutEdits'

export { isSame }

/** The same value in three versions of a document. `start` is the value as it was when the user began to edit. */
type Versions<T = unknown> = [stored: T, start: T, edited: T]
type Parts = Map<string, unknown>

/** The fields that can identify an entry of a list. The first field that the entry has is used as its key. */
const KEYS = ['_id', 'id', 'exerciseId', 'supersetExerciseId', 'blockId', 'mealId', 'position', 'question']
export const keyOf = (member: unknown) => {
  if (!isRecord(member)) return member
  const key = KEYS.map(key => member[key]).find(key => key !== undefined)
  return typeof key === 'number' ? String(key) : key
}

const entriesByKey = (list: unknown) => {
  if (!Array.isArray(list)) return undefined
  const members = new Map(list.map(member => [keyOf(member), member]))
  const areKnown = members.size === list.length && [...members.keys()].every(key => typeof key === 'string')
  return areKnown ? (members as Parts) : undefined
}

const isComplete = (versions: (Parts | undefined)[]): versions is Versions<Parts> => versions.every(Boolean)

/**
 * Whether the value at this path is merged as a whole. This is the case for foods, and for the place of an exercise in
 * a workout (`stands`), because the fields of these values depend on each other.
 */
const isMergedAsWhole = (path: readonly string[]) =>
  path.at(-2) === 'foodInTheMeal' || path.at(-1) === 'stands'

/**
 * Whether a list is merged as a whole. This is the case if its length has not changed, and its entries are not objects.
 * Such entries may belong together, for example a start and an end.
 */
const mayBelongTogether = ([stored, start, edited]: Versions<Parts>) =>
  stored.size === start.size && start.size === edited.size && ![...stored.values()].some(isRecord)

/**
 * Whether the entries can be identified by their ids. Some lists get new ids for all entries whenever they are saved.
 */
const haveKeptIds = ([stored, start]: Versions<Parts>) =>
  !stored.size || !start.size || [...stored.keys()].some(key => start.has(key))

/**
 * Returns the value in which `partsAlong` looks up the next key of a path: for a workout the list of its parts, for
 * weeks the list of their tasks, otherwise `whole` itself.
 */
const partsIn = (whole: unknown) => {
  const versions = [whole]
  if (areItems(versions)) return namedParts(versions[0] ?? [])
  return areWeeks(versions) ? tasksByDay(versions[0]).flat() : whole
}

/** Returns the value at each step of a path into `whole`, the outermost first. */
export const partsAlong = (whole: unknown, path: readonly string[]) => {
  let part = whole
  return path.map(key => {
    const holder = partsIn(part)
    if (Array.isArray(holder)) part = holder.find(member => keyOf(member) === key) ?? holder[Number(key)]
    else part = isRecord(holder) ? holder[key] : undefined
    return part
  })
}

/** A value that two users have changed in different ways. */
export interface Conflict {
  /** The path to the value: field names and, for entries of lists, their ids. The outermost is first. */
  path: readonly string[]
  /** The stored value, which another user has changed. */
  theirs: unknown
  /** The value of the user whose edit is being merged. */
  mine: unknown
}

/**
 * Applies the changes between `start` and `edited` to `stored`, and returns the result. Fields that are missing in
 * `edited` but not in `start` are deleted. If two users have changed the same value, `resolveConflict` returns the
 * value to keep. A list whose entries have no ids is merged as a single value.
 */
export const mergeEdit = <T extends object>(
  stored: T,
  start: object,
  edited: object,
  resolveConflict: (conflict: Conflict) => unknown,
) => {
  const mergeParts = (versions: Versions<Parts>, path: readonly string[]) =>
    mergeEntries(versions, (parts, key) => [key, merge(parts, [...path, key])] as const)

  const mergeFields = <Part extends object>(versions: Versions<Part>, path: readonly string[]) => {
    const fields = versions.map(part => new Map(Object.entries(part))) as Versions<Parts>
    return Object.fromEntries(mergeParts(fields, path)) as Part
  }

  /** Merges a task of a program. */
  const mergeTask = <Task>(versions: Versions<Task>, path: readonly string[]): Task => {
    const [now, before, after] = versions
    if (isSame(after, before) || isSame(after, now)) return now
    if (isSame(now, before)) return after
    if (areWorkouts(versions))
      return mergeWorkouts(versions, workouts => mergeFields(workouts, [...path, 'workout']))
    return resolveConflict({ path, theirs: now, mine: after }) as Task
  }

  const merge = (versions: Versions, path: readonly string[]): unknown => {
    const [now, before, after] = versions
    if (isSame(after, before) || isSame(after, now)) return now
    if (areMeals(versions)) return mergeMeals(versions, meals => mergeFields(meals, path))
    if (isRecord(now) && isRecord(after) && !isMergedAsWhole(path))
      return mergeFields([now, isRecord(before) ? before : {}, after], path)
    if (isSame(now, before)) return after
    if (areItems(versions)) return mergeItems(versions, parts => merge(parts, path) as (typeof parts)[0])
    if (areWeeks(versions)) return mergeWeeks(versions, (tasks, name) => mergeTask(tasks, [...path, name]))
    const lists = [now, before ?? [], after].map(entriesByKey)
    if (isComplete(lists) && haveKeptIds(lists) && !mayBelongTogether(lists)) {
      const members = mergeParts(lists, path).flatMap(([, member]) => (member === undefined ? [] : [member]))
      // A meal needs at least one option, and a form at least one question. If the merged list is empty, this is a
      // conflict.
      if (members.length || !['option', 'questions'].includes(path.at(-1)!)) return members
    }
    return matchesPart(now, before) ? after : resolveConflict({ path, theirs: now, mine: after })
  }

  return merge([stored, start, edited], []) as T
}
