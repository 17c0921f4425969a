import { now } from '../../time/clock'
import { db } from '../../store/store'
import { tellBookings } from './bookingNews'
import { leaveSession } from './participants'

export const placesToCome = (clientId: string) =>
  db.LiveSessions.find(
    { participants: clientId, removed: { $ne: true }, date: { $gt: now() } },
    { sort: { date: 1 } },
  )

/** Others can have the places; the client hears of it once. */
export function giveUpPlaces(clientId: string) {
  const sessions = placesToCome(clientId)
  for (const { _id } of sessions) leaveSession(_id, clientId)
  tellBookings(sessions)
}
