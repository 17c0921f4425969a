import type { Client } from '@/both/contract/clients'
import { eventTypesFor } from '@/both/eventKinds'
import { NUTRITION, SERVICES, TRAINING } from '@/both/storedWords'
import { db } from '../../store/store'
import { atLocal, dayIn, zoneOf } from '../../time/timeZones'

const TRAININGS = eventTypesFor('training', 'session')

type Planned = Pick<Client, '_id' | 'userId' | 'personalData'>

const isPlanned: Record<string, (clientId: string, from: Date) => boolean> = {
  [TRAINING]: (clientId, from) =>
    !!db.CalEvents.findOne(
      {
        clientId,
        type: { $in: TRAININGS },
        date: { $gte: from },
        completed: { $ne: true },
        removed: { $ne: true },
      },
      { fields: { _id: 1 } },
    ),
  [NUTRITION]: (clientId, from) =>
    !!db.CalEventsNutrition.findOne(
      { clientId, date: { $gte: from }, removed: { $ne: true } },
      { fields: { _id: 1 } },
    ),
}

/**
 * Returns a function that finds the services of a client for which nothing is planned from today on. If a client has
 * not chosen any service, the function only returns services if nothing at all is planned.
 */
export function unplannedToday() {
  const midnights = new Map<string, Date>()
  const midnightIn = (zone: string) => {
    const midnight = midnights.get(zone) ?? atLocal(dayIn(zone), 0, zone)
    midnights.set(zone, midnight)
    return midnight
  }
  return ({ _id, userId, personalData }: Planned) => {
    const from = midnightIn(zoneOf(userId))
    const without = SERVICES.filter(service => !isPlanned[service]!(_id, from))
    const wanted = SERVICES.filter(service => personalData.services?.includes(service))
    if (!wanted.length) return without.length === SERVICES.length ? without : []
    return without.filter(service => wanted.includes(service))
  }
}
