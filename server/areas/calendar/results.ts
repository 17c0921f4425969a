import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { joinResults } from '@/both/workoutResults'

const take = (target: object, source: object, fields: readonly string[]) => {
  for (const field of fields) {
    const value = (source as Record<string, unknown>)[field]
    if (value === undefined) delete (target as Record<string, unknown>)[field]
    else Object.assign(target, { [field]: value })
  }
}

const takeWorkoutResults = (edited: WorkoutCopy, stored?: WorkoutCopy) => {
  take(edited, stored ?? {}, ['resultGeneral', 'images'])
  edited.exercises = joinResults(edited.exercises, stored?.exercises ?? [])
}

/** Gives the workout of an edited event the results of the stored one, in place of those that were sent. */
export function keepResults({ workout }: Pick<CalEvent, 'workout'>, stored: CalEvent) {
  if (workout) takeWorkoutResults(workout, stored.workout)
}
