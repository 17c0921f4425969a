import type { CalEvent } from '../contract/calEvents'
import { isLatest, isMeasured, keyDate, newestFirst } from '../evolution'
import type { Tables } from '../tables'
import { defineSharedMethods } from './define'

/**
 * Returns the task on the client's calendar that is completed by new measurements or photos. Returns undefined if the
 * task is already completed, because its result must not be replaced.
 */
export function findOpenTask(
  { CalEvents }: Pick<Tables, 'CalEvents'>,
  clientId: string,
  eventId?: string | false | null,
) {
  const event = eventId ? CalEvents.findOne(eventId) : undefined
  return event?.clientId === clientId && !event.completed && !event.removed ? event : undefined
}

const complete = (db: Tables, event: CalEvent | undefined, result: Partial<CalEvent>) =>
  event && db.CalEvents.change(event._id, draft => Object.assign(draft, { completed: true, ...result }))

export const progressMethods = defineSharedMethods({
  newBodyStats({ db, now }, clientId, eventId, record, day = now) {
    const checks = db.Clients.findOne(clientId)?.evolution?.checks ?? []
    const check = { ...record, date: keyDate(day, now, checks) }
    db.Clients.change(clientId, client => {
      const metrics = client.evolution?.metrics ?? []
      for (const [id, current] of Object.entries(isLatest(day, checks) ? record.metrics : {})) {
        const metric = isMeasured(current) && metrics.find(known => known.id === id)
        if (metric) Object.assign(metric, { current, updatedAt: now })
      }
      client.evolution = { ...client.evolution, checks: newestFirst([check, ...checks]) }
    })
    const task = findOpenTask(db, clientId, eventId)
    complete(db, task, { type: 'bodyStats', result: check, updatedAt: now })
  },
  newPhotosForClient({ db, now }, clientId, front = null, side = null, back = null, eventId, day = now) {
    const photos = db.Clients.findOne(clientId)?.evolution?.photos ?? []
    const photo = { front, side, back, date: keyDate(day, now, photos) }
    db.Clients.change(clientId, client => {
      client.evolution = { ...client.evolution, photos: newestFirst([photo, ...photos]) }
    })
    complete(db, findOpenTask(db, clientId, eventId), { photo, updatedAt: now })
  },
})
