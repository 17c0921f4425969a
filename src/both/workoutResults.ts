import type { SupersetMember, WorkoutItem } from './contract/workouts'
import { exerciseOf, idOfItem } from './workoutItems'

type Items = readonly WorkoutItem[]
type Result = SupersetMember['result']

/** What is noted of an item; a superset has its series with its members. */
interface Noted {
  status?: 'pending' | 'completed' | 'missed'
  result?: Result
}
type Join = (planned: Noted, recorded: Noted) => Noted

/** Takes each wanted one out of a list: what stands there twice under one id is found in its order. */
const finder = <T>(list: readonly T[], isSame: (one: T, other: T) => boolean) => {
  const left = [...list]
  const take = (wanted: T) => {
    const at = left.findIndex(each => isSame(each, wanted))
    return at < 0 ? undefined : left.splice(at, 1)[0]
  }
  return { take, left }
}

export const isTimed = (time: object = {}) => Object.values(time).some(part => Number(part) > 0)

const hasSeries = ({ result }: { result?: Result }) =>
  !!result?.sets.some(({ reps, weight }) => reps || weight)
const hasNumbers = (item: WorkoutItem) =>
  item.type === 'superset'
    ? item.supersetExercises.some(hasSeries)
    : item.type === 'simple' && hasSeries(item)

const joinMembers = (
  members: readonly SupersetMember[],
  recorded: readonly SupersetMember[],
  join: Join,
  keepsMembers: boolean,
) => {
  const found = finder(recorded, (one, other) => one.supersetExerciseId === other.supersetExerciseId)
  const joined = members.map(({ result: noted, ...member }) => {
    const { result } = join({ result: noted }, { result: found.take(member)?.result })
    return result ? { ...member, result } : member
  })
  return keepsMembers ? [...joined, ...found.left.filter(hasSeries)] : joined
}

const joinItem = (
  item: WorkoutItem,
  recorded: WorkoutItem | undefined,
  join: Join,
  keepsMembers: boolean,
): WorkoutItem => {
  if (item.type === 'block') return item
  const { status, result } = join(item, recorded?.type === 'block' ? {} : (recorded ?? {}))
  if (item.type === 'rest') return { ...item, status }
  if (item.type === 'superset') {
    const members = recorded?.type === 'superset' ? recorded.supersetExercises : []
    const supersetExercises = joinMembers(item.supersetExercises, members, join, keepsMembers)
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
/** Each exercise with its series, whether it stands by itself or in a superset. */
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

/** What was recorded of the exercises of a superset before they were joined, or of one before it was taken out. */
const gather = (item: WorkoutItem, take: (wanted: Exercise) => Exercise | undefined) => {
  const found = exercisesOf(item).map(take)
  if (!found.some(Boolean) || item.type === 'block') return undefined
  const [status, ...others] = new Set(found.map(each => each?.item.status))
  const noted = { ...item, status: others.length ? undefined : status }
  if (noted.type !== 'superset') return { ...noted, result: found[0]?.result }
  const members = noted.supersetExercises.map((member, at) => ({ ...member, result: found[at]?.result }))
  return { ...noted, supersetExercises: members }
}

const joinItems = (plan: Items, recorded: Items, join: Join, keepsMembers = false) => {
  const found = finder(recorded, (one, other) => one.type === other.type && idOfItem(one) === idOfItem(other))
  const pairs = plan.map(item => [item, found.take(item)] as const)
  const strays = finder(found.left.flatMap(exercisesOf), hasChangedGroup)
  const items = pairs.map(([item, its]) =>
    joinItem(item, its ?? gather(item, strays.take), join, keepsMembers),
  )
  const left = found.left.flatMap((item): WorkoutItem[] => {
    const its = strays.left.filter(stray => stray.item === item)
    if (!its.length) return []
    return item.type === 'superset'
      ? [{ ...item, supersetExercises: its.flatMap(({ member }) => member ?? []) }]
      : [item]
  })
  return { items, left }
}

const asRecorded: Join = (_planned, { status = 'pending', result }) => ({ status, result })

/** What was planned, with what was recorded in place of whatever it held, by the ids of the items. */
export const joinResults = (plan: Items, recorded: Items) => joinItems(plan, recorded, asRecorded).items

/** The plan as it is now, with all numbers: an exercise that has left the plan keeps its place at the end. */
const keepNumbers = (plan: Items, recorded: Items, join = asRecorded) => {
  const { items, left } = joinItems(plan, recorded, join, true)
  return [...items, ...left.filter(hasNumbers)]
}

/** Decides for each status and each number by itself; `blank` is what stands where nothing was noted. */
const each = (
  choose: <T>(planned: T | undefined, recorded: T | undefined, blank: T) => T | undefined,
): Join => {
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

/** Whether the repetitions of all series are written down. */
const isWritten = (item: WorkoutItem) => {
  if (item.type !== 'simple' && item.type !== 'superset') return false
  const planned = plannedSeries(item.type === 'simple' ? item.sets : item.rounds)
  const holders: readonly { result?: Result }[] = item.type === 'simple' ? [item] : item.supersetExercises
  const isWhole = ({ result }: { result?: Result }) =>
    (result?.sets.length ?? 0) >= planned && !!result?.sets.every(({ reps }) => reps)
  return planned > 0 && holders.every(isWhole)
}
const withStatus = (item: WorkoutItem, from: string, to: 'pending' | 'completed') =>
  item.type !== 'block' && (item.status ?? 'pending') === from && isWritten(item)
    ? { ...item, status: to }
    : item

/**
 * What is stored, with what somebody has noted since: the rest stays as others may have noted it. Numbers alone make
 * an exercise done, and it is so no longer when they go.
 */
export const noteOver = (stored: Items, own: Items) =>
  keepNumbers(
    stored.map(item => withStatus(item, 'completed', 'pending')),
    own,
    each((theirs, mine, blank) => mine ?? theirs ?? blank),
  ).map(item => withStatus(item, 'pending', 'completed'))

/** The items as they are shown, with nothing but what was noted by whoever records them. */
export const ownNotes = (shown: Items, own: Items) => joinItems(shown, own, (_shown, mine) => mine).items

/** What somebody has begun with, but for what that person has noted, even if it was the same before. */
export const begunWith = (stored: Items, own: Items) =>
  joinItems(
    stored,
    own,
    each((theirs, mine, blank) => (mine === undefined ? (theirs ?? blank) : undefined)),
  ).items

/** What somebody has noted, of a whole result and what it has begun with. */
const notedSince = (start: Items, recorded: Items) =>
  joinItems(
    recorded,
    start,
    each((mine, begun) => (mine === begun ? undefined : mine)),
  ).items

/** What somebody has begun with, told also where that person has noted something: by `before`, what stood there. */
export const begunOver = (begun: Items, before: Items) =>
  joinItems(
    begun,
    before,
    each((first, seen, blank) => first ?? seen ?? blank),
  ).items

/** Of what somebody has noted, all that others have noted otherwise since. Where it is not told what stood there, nothing. */
export const notedTwice = (stored: Items, recorded: Items, start: Items) => {
  const theirs = joinItems(
    stored,
    start,
    each((now, begun, blank) => (begun === undefined || (now ?? blank) === begun ? undefined : now)),
  ).items
  return joinItems(
    notedSince(start, recorded),
    theirs,
    each((mine, now) => (mine === undefined || now === undefined || mine === now ? undefined : mine)),
  ).items.filter(hasNotes)
}

const hasNotes = (item: WorkoutItem) => {
  if (item.type === 'block') return false
  const noted = exercisesOf(item).flatMap(({ result }) => result?.sets ?? [])
  return !!item.status || noted.some(({ reps, weight }) => reps !== undefined || weight !== undefined)
}

/** What somebody has noted, but for what others have noted `twice`. */
export const withoutNotes = (own: Items, twice: Items) =>
  joinItems(
    own,
    twice,
    each((mine, given) => (given === undefined ? mine : undefined)),
  ).items

/** A result as it is to be stored. Without a `start` it takes the place of what is there. */
export const storeResults = (stored: Items, recorded: Items, start?: Items) =>
  start ? noteOver(stored, notedSince(start, recorded)) : keepNumbers(stored, recorded)
