/** Applies the edit of a planned workout to the client's later workouts of the same name. */
import type { CalEvent } from '@/both/contract/calEvents'
import { isSame, mergeEdit, type Conflict } from '@/both/edits'
import { isInSuperset } from '@/both/workoutEdits'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { managedClient, membersOf, teamOf } from '../../rights/rights'
import { fromDay, localDayOf, type Planned } from '../../time/plannedDays'
import { db } from '../../store/store'
import { editableEvent, editEvent } from '../calendar'

export const methods = defineMethods({
  futureWorkoutEventToClient: (caller, clientId, name, date, day) =>
    openWorkouts(caller, clientId, name, { date, day }).map(({ _id, date }) => ({ _id, date })),
  updateFutureEventToClient(caller, { _clientId, _workoutName, _date: date, _day: day, ...sent }, start) {
    const { _id, ...edited } = sent._calEventUpdated
    const later = openWorkouts(caller, _clientId, _workoutName, { date, day })
    const opened = _id
      ? editableEvent(caller, _id)
      : later.find(event => event.date.getTime() === date.getTime())
    const { title, workout } = start ?? opened ?? later[0] ?? edited
    const versions = { start: { title, workout }, edited }
    if (opened) editEvent(caller, opened, versions)
    const others = later.filter(event => event._id !== opened?._id)
    return Number(!!opened) + others.filter(event => applyToLater(caller, event, versions)).length
  },
})

/**
 * Applies an edit of one workout to a later workout (`event`), and returns whether it could be applied. Only changed
 * fields are written, so the later workout keeps its own loads. Changes of exercises that the later workout does not
 * contain are ignored. Exercises in a superset of the later workout stay there, and keep their number of sets.
 */
function applyToLater(caller: Caller, event: CalEvent, versions: Parameters<typeof editEvent>[2]) {
  let [isOther, keepsOwn] = [false, false]
  const resolve = ({ path, theirs, mine }: Conflict) => {
    const isWhole = path.at(-1) === 'exercises'
    const isWithout = path.at(-2) === 'exercises' && theirs === undefined
    const isKept = isWhole || isWithout || (isInSuperset(theirs) && !isInSuperset(mine))
    isOther ||= isWhole
    keepsOwn ||= isKept
    return isKept ? theirs : mine
  }
  editEvent(caller, event, versions, (stored, start, edited) =>
    Object.assign(stored, mergeEdit(stored, start, edited, resolve)),
  )
  const isChanged = () => !isSame(db.CalEvents.findOne(event._id)!.workout, event.workout)
  return !isOther && (!keepsOwn || isChanged())
}

/** Returns the workouts of this name that the caller's team has planned and the client has not completed. */
function openWorkouts(caller: Caller, clientId: string, name: string, first: Planned) {
  const client = managedClient(caller, clientId)
  const planned = {
    clientId: client._id,
    type: 'workout',
    professionalId: { $in: membersOf(teamOf(caller)) },
    'workout.name': name,
    ...fromDay(localDayOf(caller, first)),
    completed: { $ne: true },
    removed: { $ne: true },
  }
  return db.CalEvents.find(planned, { sort: { date: 1 } })
}
