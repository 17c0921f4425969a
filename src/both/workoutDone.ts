import type { SupersetMember, WorkoutItem } from './contract/workouts'

type Result = SupersetMember['result']
const countRecordedSets = (result?: Result) =>
  (result?.sets ?? []).filter(({ reps, weight }) => reps || weight).length

/**
 * Returns how much of a workout item was done, from 0 to 1. Includes recorded sets of items that the client has not
 * marked as completed.
 */
export const shareDone = (item: WorkoutItem) => {
  if (item.type === 'block' || item.status === 'missed') return 0
  if (item.status === 'completed') return 1
  if (item.type === 'rest') return 0
  const [planned, results] =
    item.type === 'superset'
      ? [
          Number(item.rounds) * item.supersetExercises.length,
          item.supersetExercises.map(({ result }) => result),
        ]
      : [Number(item.sets), [item.result]]
  const count = results.reduce((sum, result) => sum + countRecordedSets(result), 0)
  return Math.min(1, count / (planned || 1))
}
