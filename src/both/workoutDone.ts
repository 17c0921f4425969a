import type { SupersetMember, WorkoutItem } from './contract/workouts'

type Result = SupersetMember['result']
const written = (result?: Result) => (result?.sets ?? []).filter(({ reps, weight }) => reps || weight).length

/** How much of an exercise or a superset was done, from 0 to 1: what was written down counts, also without "done". */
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
  const count = results.reduce((sum, result) => sum + written(result), 0)
  return Math.min(1, count / (planned || 1))
}
