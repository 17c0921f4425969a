import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutCopy, WorkoutItem } from '@/both/contract/workouts'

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
] as const

const take = (target: object, source: object, fields: readonly string[]) => {
  for (const field of fields) {
    const value = (source as Record<string, unknown>)[field]
    if (value === undefined) delete (target as Record<string, unknown>)[field]
    else Object.assign(target, { [field]: value })
  }
}

const keyOf = (item: WorkoutItem) => (item.type === 'block' ? item.blockId : item.exerciseId)

/** The same item may stand in a list several times under one id: the first keeps the first one's result. */
const takeItemResults = (edited: WorkoutItem[], stored: readonly WorkoutItem[]) => {
  const left = [...stored]
  for (const item of edited) {
    const at = left.findIndex(other => other.type === item.type && keyOf(other) === keyOf(item))
    const [before] = at < 0 ? [] : left.splice(at, 1)
    take(item, before ?? {}, item.type === 'block' ? [] : ['status', 'result'])
    if (item.type !== 'block' && !item.status) item.status = 'pending'
    if (item.type !== 'superset') continue
    const members = before?.type === 'superset' ? [...before.supersetExercises] : []
    for (const member of item.supersetExercises) {
      const same = members.findIndex(other => other.supersetExerciseId === member.supersetExerciseId)
      take(member, same < 0 ? {} : members.splice(same, 1)[0]!, ['result'])
    }
  }
}

const takeWorkoutResults = (edited: WorkoutCopy, stored?: WorkoutCopy) => {
  take(edited, stored ?? {}, ['resultGeneral', 'images'])
  takeItemResults(edited.exercises, stored?.exercises ?? [])
}

/** Gives an edited event the results of the stored one, in place of those that were sent. */
export function keepResults(edited: CalEvent, stored: CalEvent) {
  take(edited, stored, KEPT)
  if (edited.workout) takeWorkoutResults(edited.workout, stored.workout)
}
