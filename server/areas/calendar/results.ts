import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { joinResults } from '@/both/workoutResults'

/** What is stored of an event that nobody edits: whose it is, and what the client has made of it. */
const KEPT = [
  '_id',
  'clientId',
  'professionalId',
  'completed',
  'removed',
  'createdAt',
  'resultCardio',
  'result',
  'photo',
  'shareWithGroup',
  'completedByProfessional',
] as const

const take = (target: object, source: object, fields: readonly string[]) => {
  for (const field of fields) {
    const value = (source as Record<string, unknown>)[field]
    if (value === undefined) delete (target as Record<string, unknown>)[field]
    else Object.assign(target, { [field]: value })
  }
}

const takeWorkoutResults = (edited: WorkoutCopy, stored?: WorkoutCopy) => {
  take(edited, stored ?? {}, ['resultGeneral', 'images'])
  edited.exercises = joinResults(edited.exercises, stored?.exercises ?? []).items
}

/** Gives an edited event the results of the stored one, in place of those that were sent. */
export function keepResults(edited: CalEvent, stored: CalEvent) {
  take(edited, stored, KEPT)
  if (edited.workout) takeWorkoutResults(edited.workout, stored.workout)
}
