/** Registers how workouts of the library are given to clients: as events on their calendars. */
import type { Client } from '@/both/contract/clients'
import { copy } from '@/both/frozen'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { dayWithMoment, fromDay, type LocalDay } from '../../time/plannedDays'
import { dayIn, zoneOf } from '../../time/timeZones'
import { inLibrary } from '../library'
import { recalculateComplianceClient } from '../progress'
import { registerGiving } from '../sharing'

const openWorkouts = (workoutId: string, from: LocalDay, more = {}) => ({
  'workout._id': workoutId,
  type: 'workout',
  ...fromDay(from),
  completed: false,
  removed: { $ne: true },
  ...more,
})

/** The time zones of the client and the trainer. The event must be on the same day in both zones. */
const zonesOf = (client: Client, by: string): [string, string] => [
  zoneOf(client.userId),
  zoneOf(db.Professionals.findOne(by)?.userId),
]

registerGiving('workout', {
  give(team, workoutId) {
    const workout = db.Workouts.findOne({ _id: workoutId, ...inLibrary(team, true) })
    return (
      workout &&
      (({ client, by, day, giftId }) => {
        const _id = `${giftId}${client._id}`
        if (db.CalEvents.findOne(_id)) return
        db.CalEvents.insert({
          _id,
          clientId: client._id,
          professionalId: by,
          type: 'workout',
          title: workout.name,
          workout: copy(workout),
          ...dayWithMoment(day, zonesOf(client, by)),
          completed: false,
          removed: false,
          createdAt: now(),
          updatedAt: now(),
        })
        recalculateComplianceClient(client._id)
      })
    )
  },
  has({ client: { _id: clientId, userId }, day, giftId }, workoutId) {
    const same = { clientId, 'workout._id': workoutId, type: 'workout', removed: { $ne: true } } as const
    return db.CalEvents.find(same, { fields: { day: 1, date: 1 } }).some(
      event => event._id !== giftId + clientId && (event.day ?? dayIn(zoneOf(userId), event.date)) === day,
    )
  },
  holders(clients, workoutId, from) {
    const events = db.CalEvents.find(openWorkouts(workoutId, from), { fields: { clientId: 1 } })
    const holders = new Set(events.map(({ clientId }) => clientId))
    return clients.filter(({ _id }) => holders.has(_id))
  },
  take({ _id: clientId }, workoutId, from) {
    // Keeps `programTask`. So if the workout comes from a program, the program does not add it again.
    for (const { _id } of db.CalEvents.find(openWorkouts(workoutId, from, { clientId })))
      db.CalEvents.change(_id, event => Object.assign(event, { removed: true, updatedAt: now() }))
    recalculateComplianceClient(clientId)
  },
})
