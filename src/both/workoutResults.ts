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

const membersWithResults = (members: readonly SupersetMember[], recorded: readonly SupersetMember[]) => {
  const found = finder(recorded, (one, other) => one.supersetExerciseId === other.supersetExerciseId)
  return members.map(({ result: _result, ...member }) => {
    const result = found.take(member)?.result
    return result ? { ...member, result } : member
  })
}

const itemWithResult = (item: WorkoutItem, recorded?: WorkoutItem): WorkoutItem => {
  if (item.type === 'block') return item
  const status = (recorded?.type !== 'block' && recorded?.status) || 'pending'
  if (item.type === 'rest') return { ...item, status }
  if (item.type === 'superset') {
    const members = recorded?.type === 'superset' ? recorded.supersetExercises : []
    return { ...item, status, supersetExercises: membersWithResults(item.supersetExercises, members) }
  }
  const { result: _result, ...planned } = item
  const result = recorded?.type === 'simple' ? recorded.result : undefined
  return { ...planned, status, ...(result && { result }) }
}

const hasSeries = ({ result }: { result?: SupersetMember['result'] }) =>
  !!result?.sets.some(({ reps, weight }) => reps || weight)

/** Whether a series of it holds a number. */
export const hasNumbers = (item: WorkoutItem) =>
  item.type === 'superset'
    ? item.supersetExercises.some(hasSeries)
    : item.type === 'simple' && hasSeries(item)

/** Joins what was planned with what was recorded, by the ids of the items; tells what found no place any more. */
export const joinResults = (plan: Items, recorded: Items) => {
  const found = finder(recorded, (one, other) => one.type === other.type && idOfItem(one) === idOfItem(other))
  return { items: plan.map(item => itemWithResult(item, found.take(item))), left: found.left }
}

/** The plan as it is now, with all numbers: an exercise that has left the plan keeps its place at the end. */
export const keepNumbers = (plan: Items, recorded: Items): WorkoutItem[] => {
  const { items, left } = joinResults(plan, recorded)
  return [...items, ...left.filter(hasNumbers)]
}
