import { mergeEdit } from '@/both/edits'
import { copy } from '@/both/frozen'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { managedClient, membersOf, teamOf } from '../../connection/rights'
import { fromDay, hereOf, type Planned } from '../../time/plannedDays'
import { db } from '../../store/store'
import { keepResults, noteAdapted } from '../calendar'

export const methods = defineMethods({
  futureWorkoutEventToClient: (caller, clientId, name, date, day) =>
    openWorkouts(caller, clientId, name, { date, day }).map(({ _id, date }) => ({ _id, date })),
  updateFutureEventToClient(caller, { _clientId, _workoutName, _date: date, _day: day, _calEventUpdated }) {
    const { title, workout } = _calEventUpdated
    const events = openWorkouts(caller, _clientId, _workoutName, { date, day })
    const before = events.find(event => event.date.getTime() === date.getTime())?.workout
    for (const event of events) {
      // Only what was changed: the loads of later weeks stay as they were planned.
      const changed =
        before && workout && event.workout
          ? mergeEdit(copy(event.workout), copy(before), copy(workout), ({ mine }) => mine)
          : copy(workout)
      const edited = { ...event, title, workout: changed, updatedAt: now() }
      keepResults(edited, event)
      noteAdapted(edited, event)
      db.CalEvents.change(event._id, draft => Object.assign(draft, edited))
    }
  },
})

/** What the caller's team has planned of one workout, and the client has not done yet. */
function openWorkouts(caller: Caller, clientId: string, name: string, first: Planned) {
  const client = managedClient(caller, clientId)
  const planned = {
    clientId: client._id,
    type: 'workout',
    professionalId: { $in: membersOf(teamOf(caller)) },
    'workout.name': name,
    ...fromDay(hereOf(caller, first)),
    completed: { $ne: true },
    removed: { $ne: true },
  }
  return db.CalEvents.find(planned, { sort: { date: 1 } })
}
