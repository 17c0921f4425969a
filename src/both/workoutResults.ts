/**
 * Combines the items of a workout with the results that were recorded for them. The client and a trainer can record
 * results of the same workout at the same time, or without a connection, so results are merged value by value. All
 * functions take and return lists of workout items, and match them by their ids.
 */
import type { SupersetMember, WorkoutItem } from './contract/workouts'
import { exerciseOf, idOfItem } from './workoutItems'

type Items = readonly WorkoutItem[]
type Result = SupersetMember['result']

// A value is the status of an item, or the repetitions or the weight of a set. A list of items need not contain all
// values, so a missing value is not the same as an empty one.

/** The user has not recorded the value yet, or has deleted it. */
const EMPTY = { status: 'pending', reps: '', weight: '' } as const
/** The list says nothing about the value. For example, the results of one user only contain this user's changes. */
const MISSING = undefined

/**
 * Returns the new value for two versions of a value. Both versions and the new value can be `MISSING`. `empty` is the
 * empty value from `EMPTY`.
 */
type Combine = <T>(value: T | undefined, other: T | undefined, empty: T) => T | undefined

/** Returns the items of `shown` with only the results of `own`. */
export const keepOwnResults = (shown: Items, own: Items) => {
  const { matches } = matchItems(shown, own)
  return shown.map((item, at) => withResults(item, matches[at]!))
}

/** Returns the planned items with the recorded results. */
export const joinResults = (plan: Items, recorded: Items) =>
  keepOwnResults(plan, recorded).map(item =>
    item.type === 'block' ? item : { ...item, status: item.status ?? EMPTY.status },
  )

/**
 * Adds the results of one user (`own`) to the stored results, and replaces stored values for the same sets. An exercise
 * becomes "completed" when all its repetitions are recorded, and "pending" again when some of them are deleted.
 */
export const applyResults = (stored: Items, own: Items) => {
  const reopened = stored.map(item => changeStatusIfRecorded(item, 'completed', 'pending'))
  const applied = combineValues(reopened, own, (theirs, mine, empty) => mine ?? theirs ?? empty)
  return addUnplanned(applied, own, wasDone).map(item => changeStatusIfRecorded(item, 'pending', 'completed'))
}

/** Removes all values from `stored` that `own` also contains. Values that are missing in both lists become empty. */
export const removeOwnResults = (stored: Items, own: Items) =>
  combineValues(stored, own, (theirs, mine, empty) => (mine === MISSING ? (theirs ?? empty) : MISSING))

/** Returns the recorded results that differ from `start`, the results as they were when the user began to record. */
const findChangesSince = (start: Items, recorded: Items) =>
  combineValues(recorded, start, (mine, atStart) => (mine === atStart ? MISSING : mine))

/**
 * Returns the stored items with the recorded results. With `start`, only uses the results that the user has changed
 * since `start`.
 */
export const storeResults = (stored: Items, recorded: Items, start?: Items) =>
  start
    ? applyResults(stored, findChangesSince(start, recorded))
    : addUnplanned(joinResults(stored, recorded), recorded)

/**
 * Adds the results that are missing in `start`. Takes them from `before`, the results before the user's first change.
 */
export const completeStart = (start: Items, before: Items) =>
  combineValues(start, before, (first, seen, empty) => first ?? seen ?? empty)

/**
 * Returns the results of the user that conflict with results that others have stored since `start`. Ignores results
 * that are missing in `start`.
 */
export const findConflicts = (stored: Items, recorded: Items, start: Items) => {
  const changedByOthers = combineValues(stored, start, (now, atStart) =>
    atStart === MISSING || now === atStart ? MISSING : now,
  )
  const conflicts = combineValues(findChangesSince(start, recorded), changedByOthers, (mine, theirs) =>
    theirs === MISSING || theirs === mine ? MISSING : mine,
  )
  return conflicts.filter(hasValues)
}

/** Returns the user's results (`own`) without the conflicts that `findConflicts` has found. */
export const removeConflicts = (own: Items, conflicts: Items) =>
  combineValues(own, conflicts, (mine, conflict) => (conflict === MISSING ? mine : MISSING))

export const isTimed = (time: object = {}) => Object.values(time).some(part => Number(part) > 0)

export const plannedSeries = (count: number | string) => Math.min(Math.trunc(Number(count)) || 0, 100)

const changeStatusIfRecorded = (item: WorkoutItem, from: string, to: 'pending' | 'completed') =>
  item.type !== 'block' && (item.status ?? EMPTY.status) === from && isFullyRecorded(item)
    ? { ...item, status: to }
    : item

/** Whether the repetitions of all planned sets are recorded. */
const isFullyRecorded = (item: WorkoutItem) => {
  if (item.type !== 'simple' && item.type !== 'superset') return false
  const planned = plannedSeries(item.type === 'simple' ? item.sets : item.rounds)
  const isWhole = (result: Result) =>
    (result?.sets.length ?? 0) >= planned && !!result?.sets.slice(0, planned).every(({ reps }) => reps)
  return planned > 0 && resultsOf(item).results.every(isWhole)
}

const hasValues = (item: WorkoutItem) => {
  const { status, results } = resultsOf(item)
  const sets = results.flatMap(result => result?.sets ?? [])
  return !!status || sets.some(({ reps, weight }) => reps !== MISSING || weight !== MISSING)
}
const hasNumbers = (result: Result) => !!result?.sets.some(({ reps, weight }) => reps || weight)

/** The results of an item. `results` has one entry for each exercise: several for a superset, and none for a rest. */
interface ItemResults {
  readonly status?: 'pending' | 'completed' | 'missed'
  readonly results: readonly Result[]
}

const statusOf = (item: WorkoutItem) => (item.type === 'block' ? undefined : item.status)
const resultsOf = (item: WorkoutItem): ItemResults => ({
  status: statusOf(item),
  results: exercisesOf(item).map(({ result }) => result),
})

const withResults = (item: WorkoutItem, { status, results }: ItemResults): WorkoutItem => {
  if (item.type === 'block') return item
  if (item.type === 'rest') return { ...item, status }
  if (item.type === 'simple') return withSets({ ...item, status }, results[0])
  const members = item.supersetExercises.map((member, at) => withSets(member, results[at]))
  return { ...item, status, supersetExercises: members }
}
const withSets = <T extends { result?: Result }>({ result: _result, ...exercise }: T, result: Result) =>
  (result ? { ...exercise, result } : exercise) as T

/** Returns `items` with new values: `combine` gets each value of `items` with the same value of `others`. */
const combineValues = (items: Items, others: Items, combine: Combine) => {
  const { matches } = matchItems(items, others)
  return items.map((item, at) => {
    const [own, other] = [resultsOf(item), matches[at]!]
    return withResults(item, {
      status: combine(own.status, other.status, EMPTY.status),
      results: own.results.map((result, at) => combineSets(result, other.results[at], combine)),
    })
  })
}

const combineSets = (result: Result, other: Result, combine: Combine): Result => {
  const count = Math.max(result?.sets.length ?? 0, other?.sets.length ?? 0)
  const sets = Array.from({ length: count }, (_, at) => {
    const [set, otherSet] = [result?.sets[at], other?.sets[at]]
    return {
      reps: combine(set?.reps, otherSet?.reps, EMPTY.reps),
      weight: combine(set?.weight, otherSet?.weight, EMPTY.weight),
    }
  })
  return count ? { sets } : undefined
}

const hasAnyNumbers = (item: WorkoutItem) => resultsOf(item).results.some(hasNumbers)
const wasDone = (item: WorkoutItem) =>
  hasAnyNumbers(item) || (exercisesOf(item).length > 0 && statusOf(item) === 'completed')

/**
 * Adds the exercises of `recorded` that are no longer planned in `items`, but have results. They come last. `isKept`
 * returns whether a single exercise or a superset has results. By default, only numbers count: a trainer who edits a
 * completed workout can delete exercises that were only marked as done.
 */
const addUnplanned = (items: Items, recorded: Items, isKept = hasAnyNumbers): WorkoutItem[] => {
  const { matches, unplanned } = matchItems(items, recorded)
  const withMembers = items.map((item, at) => {
    if (item.type !== 'superset') return item
    const members = matches[at]!.unplannedMembers.filter(({ result }) => hasNumbers(result))
    return { ...item, supersetExercises: [...item.supersetExercises, ...members] }
  })
  return [...withMembers, ...unplanned.filter(isKept)]
}

/** An exercise, alone or in a superset. */
interface Exercise {
  readonly id: string
  readonly result: Result
  readonly item: WorkoutItem
  /** Only in a superset. */
  readonly member?: SupersetMember
}
const exercisesOf = (item: WorkoutItem): Exercise[] => {
  if (item.type === 'simple') return [{ item, id: item.exerciseId, result: item.result }]
  if (item.type !== 'superset') return []
  return item.supersetExercises.map(member => {
    const { supersetExerciseId: id, result } = member
    return { item, id, result, member }
  })
}
const membersOf = (exercises: readonly Exercise[]) => exercises.flatMap(({ member }) => member ?? [])

/** Finds the results of each item in `recorded`. `unplanned` contains the recorded exercises that belong to no item. */
const matchItems = (items: Items, recorded: Items) => {
  const left = [...recorded]
  const sameItems = items.map(item =>
    take(left, other => other.type === item.type && idOfItem(other) === idOfItem(item)),
  )
  // Exercises of the other recorded items may have been moved into or out of a superset.
  const leftExercises = left.flatMap(exercisesOf)
  const matches = items.map((item, at) => {
    const same = sameItems[at]
    return same ? matchExercises(item, same) : findMovedResults(item, leftExercises)
  })
  const unplanned = left.flatMap((item): WorkoutItem[] => {
    const exercises = leftExercises.filter(exercise => exercise.item === item)
    if (item.type === 'superset') return [{ ...item, supersetExercises: membersOf(exercises) }]
    return exercises.length ? [item] : []
  })
  return { matches, unplanned }
}

const matchExercises = (item: WorkoutItem, recorded: WorkoutItem) => {
  const left = exercisesOf(recorded)
  const results = exercisesOf(item).map(({ id }) => take(left, other => other.id === id)?.result)
  return { status: statusOf(recorded), results, unplannedMembers: membersOf(left) }
}

/** Returns results that were recorded before the exercises of the item were moved into or out of a superset. */
const findMovedResults = (item: WorkoutItem, candidates: Exercise[]) => {
  const found = exercisesOf(item).map(({ id, member }) =>
    take(candidates, other => !!(member ?? other.member) && exerciseOf(other.id) === exerciseOf(id)),
  )
  // Exercises that come from several items can have different statuses. The new status is then missing.
  const [status, ...others] = new Set(found.map(exercise => exercise && statusOf(exercise.item)))
  const results = found.map(exercise => exercise?.result)
  return { status: others.length ? MISSING : status, results, unplannedMembers: [] }
}

/** Removes and returns the first matching entry. Thus, entries with the same id are matched in their order. */
const take = <T>(list: T[], isWanted: (entry: T) => boolean) => {
  const at = list.findIndex(isWanted)
  return at < 0 ? undefined : list.splice(at, 1)[0]
}
