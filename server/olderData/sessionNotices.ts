import { tellOfBookings } from '../areas/agenda/clientBookings'
import { tellLeaders } from '../areas/agenda/leaderNews'
import { tellClients, type Place } from '../areas/agenda/placeNews'
import { tellQueues } from '../areas/agenda/queueNews'
import { db } from '../store/store'
import { onDue } from '../work/dueWork'

// Handles due work that earlier versions of the application have stored, to send notices about sessions.

type Known = [sessionId: string, before: boolean]
const placeIn = ([sessionId, had]: Known): Place => {
  const { date, duration } = db.LiveSessions.findOne(sessionId)!
  return had ? { date, duration } : null
}

onDue<{ clientId: string; places: Known[] }>('tellPlaces', ({ clientId, places }) =>
  tellClients(places.map(known => [clientId, known[0], placeIn(known)])),
)
onDue<{ known: (NonNullable<Place> & { _id: string })[]; clients: string[] }>(
  'tellMove',
  ({ known, clients }) =>
    tellClients(clients.flatMap(id => known.map(({ _id, ...time }) => [id, _id, time] as const))),
)
onDue<{ leaderId: string; sessions: Known[] }>('tellTakenOver', ({ leaderId, sessions }) =>
  tellLeaders(sessions.map(known => [leaderId, ...known])),
)
onDue<{ clientId: string; sessionId: string; had: boolean }>('tellLeader', ({ clientId, sessionId, had }) =>
  tellOfBookings([[clientId, sessionId, placeIn([sessionId, had])]]),
)
onDue<string>('tellFreePlace', sessionId => {
  const { date, duration } = db.LiveSessions.findOne(sessionId)!
  tellQueues([[sessionId, sessionId, { date, duration, removed: false, isFull: true }]])
})
