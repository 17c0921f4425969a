/**
 * Combines the items of a workout with the results that were recorded for them. The client and a trainer can record
 * results of the same workout at the same time, or without a connection, so results are merged number by number. All
 * functions take and return lists of workout items, and match them by their ids.
 */
import type { SupersetMember, WorkoutItem } from './contract/workouts'
import { exerciseOf, idOfItem } from './workoutItems'

type Items = readonly WorkoutItem[]
type Result = SupersetMember['result']

/** The recorded result of an item. In a superset, each exercise has its own sets. */
interface Recorded {
  status?: 'pending' | 'completed' | 'missed'
  result?: Result
}
type Combine = (planned: Recorded, recorded: Recorded) => Recorded

/**
 * Finds entries of a list. Each entry is found only once, so that entries with the same id are matched in their order.
 * `left` are the entries that were not found yet.
 */
const createFinder = <T>(list: readonly T[], isSame: (one: T, other: T) => boolean) => {
  const left = [...list]
  const take = (wanted: T) => {
    const at = left.findIndex(each => isSame(each, wanted))
    return at < 0 ? undefined : left.splice(at, 1)[0]
  }
  return { take, left }
}

export const isTimed = (time: object = {}) => Object.values(time).some(part => Number(part) > 0)

const hasRecordedSets = ({ result }: { result?: Result }) =>
  !!result?.sets.some(({ reps, weight }) => reps || weight)
const hasResults = (item: WorkoutItem) =>
  item.type === 'superset'
    ? item.supersetExercises.some(hasRecordedSets)
    : item.type === 'simple' && hasRecordedSets(item)

const combineMembers = (
  members: readonly SupersetMember[],
  recorded: readonly SupersetMember[],
  combine: Combine,
  keepsUnplanned: boolean,
) => {
  const found = createFinder(recorded, (one, other) => one.supersetExerciseId === other.supersetExerciseId)
  const combined = members.map(({ result: planned, ...member }) => {
    const { result } = combine({ result: planned }, { result: found.take(member)?.result })
    return result ? { ...member, result } : member
  })
  return keepsUnplanned ? [...combined, ...found.left.filter(hasRecordedSets)] : combined
}

const combineItem = (
  item: WorkoutItem,
  recorded: WorkoutItem | undefined,
  combine: Combine,
  keepsUnplanned: boolean,
): WorkoutItem => {
  if (item.type === 'block') return item
  const { status, result } = combine(item, recorded?.type === 'block' ? {} : (recorded ?? {}))
  if (item.type === 'rest') return { ...item, status }
  if (item.type === 'superset') {
    const members = recorded?.type === 'superset' ? recorded.supersetExercises : []
    const supersetExercises = combineMembers(item.supersetExercises, members, combine, keepsUnplanned)
    return { ...item, status, supersetExercises }
  }
  const { result: _result, ...planned } = item
  return { ...planned, status, ...(result && { result }) }
}

interface Exercise {
  readonly id: string
  readonly result: Result
  readonly item: Exclude<WorkoutItem, { type: 'block' }>
  readonly member?: SupersetMember
}
/** Returns the exercises of an item, alone or in a superset, with their results. */
const exercisesOf = (item: WorkoutItem): Exercise[] => {
  if (item.type === 'simple') return [{ item, id: item.exerciseId, result: item.result }]
  if (item.type !== 'superset') return []
  return item.supersetExercises.map(member => {
    const { supersetExerciseId: id, result } = member
    return { item, id, result, member }
  })
}
const hasChangedGroup = (one: Exercise, other: Exercise) =>
  !!(one.member ?? other.member) && exerciseOf(one.id) === exerciseOf(other.id)

/** Returns an item with results that were recorded before its exercises were moved into or out of a superset. */
const findMovedResults = (item: WorkoutItem, take: (wanted: Exercise) => Exercise | undefined) => {
  const found = exercisesOf(item).map(take)
  if (!found.some(Boolean) || item.type === 'block') return undefined
  const [status, ...others] = new Set(found.map(each => each?.item.status))
  const moved = { ...item, status: others.length ? undefined : status }
  if (moved.type !== 'superset') return { ...moved, result: found[0]?.result }
  const members = moved.supersetExercises.map((member, at) => ({ ...member, result: found[at]?.result }))
  return { ...moved, supersetExercises: members }
}

/**
 * Combines two lists of items with `combine`. Returns the combined items in the order of `plan`, and in `left` the
 * results that belong to no item of `plan`.
 */
const combineItems = (plan: Items, recorded: Items, combine: Combine, keepsUnplanned = false) => {
  const found = createFinder(
    recorded,
    (one, other) => one.type === other.type && idOfItem(one) === idOfItem(other),
  )
  const pairs = plan.map(item => [item, found.take(item)] as const)
  const movedExercises = createFinder(found.left.flatMap(exercisesOf), hasChangedGroup)
  const items = pairs.map(([item, recordedItem]) =>
    combineItem(item, recordedItem ?? findMovedResults(item, movedExercises.take), combine, keepsUnplanned),
  )
  const left = found.left.flatMap((item): WorkoutItem[] => {
    const exercises = movedExercises.left.filter(exercise => exercise.item === item)
    if (!exercises.length) return []
    return item.type === 'superset'
      ? [{ ...item, supersetExercises: exercises.flatMap(({ member }) => member ?? []) }]
      : [item]
  })
  return { items, left }
}

const asRecorded: Combine = (_planned, { status = 'pending', result }) => ({ status, result })

/** Returns the planned items with the recorded results, matched by the ids of the items. */
export const joinResults = (plan: Items, recorded: Items) => combineItems(plan, recorded, asRecorded).items

/**
 * Returns the planned items with the recorded results. Exercises that are no longer planned, but have results, come
 * last.
 */
const addResults = (plan: Items, recorded: Items, combine = asRecorded) => {
  const { items, left } = combineItems(plan, recorded, combine, true)
  return [...items, ...left.filter(hasResults)]
}

/**
 * Returns a `Combine` function that calls `choose` for the status, and for the repetitions and the weight of each set.
 * `blank` is the value of an empty field: "pending" or an empty text.
 */
const combineEach = (
  choose: <T>(planned: T | undefined, recorded: T | undefined, blank: T) => T | undefined,
): Combine => {
  const numbers = (planned: Result, recorded: Result) =>
    Array.from({ length: Math.max(planned?.sets.length ?? 0, recorded?.sets.length ?? 0) }, (_, at) => {
      const [one, other] = [planned?.sets[at], recorded?.sets[at]]
      return { reps: choose(one?.reps, other?.reps, ''), weight: choose(one?.weight, other?.weight, '') }
    })
  return (planned, recorded) => {
    const sets = numbers(planned.result, recorded.result)
    const status = choose(planned.status, recorded.status, 'pending')
    return { status, result: sets.length ? { sets } : undefined }
  }
}

export const plannedSeries = (count: number | string) => Math.min(Math.trunc(Number(count)) || 0, 100)

/** Whether the repetitions of all planned sets are recorded. */
const isFullyRecorded = (item: WorkoutItem) => {
  if (item.type !== 'simple' && item.type !== 'superset') return false
  const planned = plannedSeries(item.type === 'simple' ? item.sets : item.rounds)
  const holders: readonly { result?: Result }[] = item.type === 'simple' ? [item] : item.supersetExercises
  const isWhole = ({ result }: { result?: Result }) =>
    (result?.sets.length ?? 0) >= planned && !!result?.sets.every(({ reps }) => reps)
  return planned > 0 && holders.every(isWhole)
}
const withStatus = (item: WorkoutItem, from: string, to: 'pending' | 'completed') =>
  item.type !== 'block' && (item.status ?? 'pending') === from && isFullyRecorded(item)
    ? { ...item, status: to }
    : item

/**
 * Adds the results of one user (`own`) to the stored results, and replaces stored values for the same sets. An exercise
 * becomes "completed" when all its repetitions are recorded, and "pending" again when some of them are deleted.
 */
export const applyResults = (stored: Items, own: Items) =>
  addResults(
    stored.map(item => withStatus(item, 'completed', 'pending')),
    own,
    combineEach((theirs, mine, blank) => mine ?? theirs ?? blank),
  ).map(item => withStatus(item, 'pending', 'completed'))

/** Returns the items of `shown` with only the results of `own`. */
export const keepOwnResults = (shown: Items, own: Items) =>
  combineItems(shown, own, (_shown, mine) => mine).items

/** Removes all values from `stored` for which `own` also contains a value. */
export const removeOwnResults = (stored: Items, own: Items) =>
  combineItems(
    stored,
    own,
    combineEach((theirs, mine, blank) => (mine === undefined ? (theirs ?? blank) : undefined)),
  ).items

/** Returns the recorded results that differ from `start`, the results as they were when the user began to record. */
const findChangesSince = (start: Items, recorded: Items) =>
  combineItems(
    recorded,
    start,
    combineEach((mine, atStart) => (mine === atStart ? undefined : mine)),
  ).items

/**
 * Adds the results that are missing in `start`. Takes them from `before`, the results before the user's first change.
 */
export const completeStart = (start: Items, before: Items) =>
  combineItems(
    start,
    before,
    combineEach((first, seen, blank) => first ?? seen ?? blank),
  ).items

/**
 * Returns the results of the user that conflict with results that others have stored since `start`. Ignores results
 * that are missing in `start`.
 */
export const findConflicts = (stored: Items, recorded: Items, start: Items) => {
  const theirs = combineItems(
    stored,
    start,
    combineEach((now, atStart, blank) =>
      atStart === undefined || (now ?? blank) === atStart ? undefined : now,
    ),
  ).items
  return combineItems(
    findChangesSince(start, recorded),
    theirs,
    combineEach((mine, now) => (mine === undefined || now === undefined || mine === now ? undefined : mine)),
  ).items.filter(hasRecords)
}

const hasRecords = (item: WorkoutItem) => {
  if (item.type === 'block') return false
  const sets = exercisesOf(item).flatMap(({ result }) => result?.sets ?? [])
  return !!item.status || sets.some(({ reps, weight }) => reps !== undefined || weight !== undefined)
}

/** Returns the user's results (`own`) without the conflicts that `findConflicts` has found. */
export const removeConflicts = (own: Items, conflicts: Items) =>
  combineItems(
    own,
    conflicts,
    combineEach((mine, conflict) => (conflict === undefined ? mine : undefined)),
  ).items

/**
 * Returns the stored items with the recorded results. With `start`, only uses the results that the user has changed
 * since `start`.
 */
export const storeResults = (stored: Items, recorded: Items, start?: Items) =>
  start ? applyResults(stored, findChangesSince(start, recorded)) : addResults(stored, recorded)
