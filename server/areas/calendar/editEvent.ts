import type { CalEvent } from '@/both/contract/calEvents'
import type { WorkoutCopy } from '@/both/contract/workouts'
import { isSame } from '@/both/edits'
import { copy } from '@/both/frozen'
import { withOwnIds } from '@/both/workoutItems'
import { joinResults, storeResults } from '@/both/workoutResults'
import type { Caller } from '../../rights/caller'
import { applyEdit } from '../../connection/edits'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { hasSameMessage, markAdapted } from '../tasks'

/** Returns a version of an event without the client's results. */
const planOf = <V extends Partial<CalEvent>>(version: V): V => {
  const { workout } = version
  if (!workout) return copy(version)
  const exercises = joinResults(withOwnIds(workout.exercises), [])
  return copy({ ...version, workout: { ...workout, exercises, resultGeneral: undefined, images: undefined } })
}

const withResults = (plan: WorkoutCopy, { exercises, resultGeneral, images }: WorkoutCopy) => ({
  ...plan,
  resultGeneral,
  images,
  exercises: storeResults(plan.exercises, withOwnIds(exercises)),
})

/**
 * Applies the difference between `start` and `edited` to a planned event. Results that the client has entered stay.
 * Call it inside a transaction.
 */
export function editEvent<V extends Partial<CalEvent>>(
  caller: Caller,
  event: CalEvent,
  { start, edited }: { start: V; edited: V },
  apply = applyEdit,
) {
  const plan = planOf(event)
  const { workout, ...others } = apply({ ...plan }, planOf(start), planOf(edited))
  db.CalEvents.change(event._id, draft => {
    Object.assign(draft, others)
    if (workout && !isSame(workout, plan.workout))
      draft.workout = withResults(workout, event.workout ?? workout)
    // The client has not answered the new form yet.
    if (draft.formId !== event.formId) draft.completed = false
    markAdapted(draft, event)
    if (!hasSameMessage(draft, event)) draft.writtenBy = caller.professional!._id
    draft.updatedAt = now()
  })
}
