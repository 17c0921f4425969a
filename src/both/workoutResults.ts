import type { SupersetMember, WorkoutItem } from './contract/workouts'
import { idOfItem } from './workoutItems'

type Items = readonly WorkoutItem[]

/** Takes each wanted one out of a list: what stands there twice under one id is found in its order. */
const finder = <T>(list: readonly T[], isSame: (one: T, other: T) => boolean) => {
  const left = [...list]
  const take = (wanted: T) => {
    const at = left.findIndex(each => isSame(each, wanted))
    return at < 0 ? undefined : left.splice(at, 1)[0]
  }
  return { take, left }
}

const hasSeries = ({ result }: { result?: SupersetMember['result'] }) =>
  !!result?.sets.some(({ reps, weight }) => reps || weight)
const hasNumbers = (item: WorkoutItem) =>
  item.type === 'superset'
    ? item.supersetExercises.some(hasSeries)
    : item.type === 'simple' && hasSeries(item)

const joinMembers = (
  members: readonly SupersetMember[],
  recorded: readonly SupersetMember[],
  keepsMembers: boolean,
) => {
  const found = finder(recorded, (one, other) => one.supersetExerciseId === other.supersetExerciseId)
  const joined = members.map(({ result: _result, ...member }) => {
    const result = found.take(member)?.result
    return result ? { ...member, result } : member
  })
  return keepsMembers ? [...joined, ...found.left.filter(hasSeries)] : joined
}

const joinItem = (
  item: WorkoutItem,
  recorded: WorkoutItem | undefined,
  keepsMembers: boolean,
): WorkoutItem => {
  if (item.type === 'block') return item
  const status = (recorded?.type !== 'block' && recorded?.status) || 'pending'
  if (item.type === 'rest') return { ...item, status }
  if (item.type === 'superset') {
    const members = recorded?.type === 'superset' ? recorded.supersetExercises : []
    return { ...item, status, supersetExercises: joinMembers(item.supersetExercises, members, keepsMembers) }
  }
  const { result: _result, ...planned } = item
  const result = recorded?.type === 'simple' ? recorded.result : undefined
  return { ...planned, status, ...(result && { result }) }
}

/**
 * Joins what was planned with what was recorded, by the ids of the items; tells what found no place any more. With
 * `keepsMembers`, exercises with numbers stay in a superset that they have left.
 */
export const joinResults = (plan: Items, recorded: Items, keepsMembers = false) => {
  const found = finder(recorded, (one, other) => one.type === other.type && idOfItem(one) === idOfItem(other))
  return { items: plan.map(item => joinItem(item, found.take(item), keepsMembers)), left: found.left }
}

/** The plan as it is now, with all numbers: an exercise that has left the plan keeps its place at the end. */
export const keepNumbers = (plan: Items, recorded: Items): WorkoutItem[] => {
  const { items, left } = joinResults(plan, recorded, true)
  return [...items, ...left.filter(hasNumbers)]
}
