import type { CalEvent } from '@/both/contract/calEvents'
import type { ExerciseRecord } from '@/both/contract/exercises'
import type { WorkoutItem } from '@/both/contract/workouts'
import { exerciseOf } from '@/both/workoutItems'
import { defineMethods } from '../../connection/methods'
import { ownClient } from '../../rights/rights'
import { db } from '../../store/store'

const MOST_RECORDS = 200

export const methods = defineMethods({
  getExerciseHistory(caller, exerciseId, clientId) {
    const client = clientId ? ownClient(caller, clientId) : caller.client
    if (!client) return []
    const done = { clientId: client._id, type: 'workout', completed: true, removed: { $ne: true } }
    return db.CalEvents.find(done, { sort: { date: -1 } })
      .flatMap(event => recordsIn(event, exerciseOf(exerciseId)))
      .slice(0, MOST_RECORDS)
  },
})

type Recorded = Omit<ExerciseRecord, `calEvent${string}` | 'day'>

/**
 * Returns what was planned and recorded for an exercise in one item of a workout. There is no result if the exercise
 * was skipped.
 */
const recordsOfItem = (item: WorkoutItem, wanted: string): Recorded[] => {
  if (item.type === 'simple' && exerciseOf(item.exerciseId) === wanted) {
    const { sets, target, rest, notes, result } = item
    return [
      {
        exerciseSets: sets,
        exerciseTarget: target,
        exerciseRest: rest,
        exerciseNotes: notes,
        exerciseResult: result,
      },
    ]
  }
  if (item.type !== 'superset') return []
  return item.supersetExercises
    .filter(member => exerciseOf(member.supersetExerciseId) === wanted)
    .map(member => ({
      exerciseSets: item.rounds,
      exerciseTarget: member.supersetTarget,
      exerciseRest: member.supersetRest,
      exerciseNotes: member.supersetNotes,
      exerciseResult: member.result,
    }))
}

const recordsIn = ({ _id, day, date, title, workout }: CalEvent, wanted: string): ExerciseRecord[] =>
  (workout?.exercises ?? [])
    .flatMap(item => recordsOfItem(item, wanted))
    .filter(({ exerciseResult }) => exerciseResult)
    .map(record => ({
      calEventId: _id,
      calEventDate: date,
      day,
      calEventTitle: title,
      calEventsResult: workout!.resultGeneral,
      ...record,
    }))
