import { currentCaller } from '../../rights/currentCaller'
import type { ChangeOf } from '../../store/store'
import { addHistoryEntries } from './historyEntries'
import { tellOfBookings } from './clientBookings'
import { leaderChanges, tellLeaders } from './leaderNews'
import type { SessionChange } from './participants'
import { placeChanges, tellClients } from './placeNews'
import { queueChanges, tellQueues, clientChanges } from './queueNews'

/**
 * Sends notices about changed sessions to the people concerned, and writes the history. Methods that change sessions do
 * not have to do this.
 */
export function tellAndRecordSessionChanges(changes: readonly ChangeOf<'LiveSessions'>[]) {
  const sessions = changes.flatMap(({ before, after }): SessionChange | [] =>
    after ? { before, after } : [],
  )
  if (!sessions.length) return
  const caller = currentCaller()
  const client = caller?.role === 'client' ? caller.client : undefined
  // A client who buys a program is added to the sessions of the program. These sessions are not public, and the
  // purchase is not reported as a booking.
  const isBooking = ({ after }: SessionChange) => !!client && !!after.public
  const bookings = sessions.filter(isBooking)
  tellOfBookings(bookings.flatMap(placeChanges))
  tellClients(sessions.filter(change => !isBooking(change)).flatMap(placeChanges))
  tellQueues(sessions.flatMap(queueChanges))
  // Background work, such as giving a program to many clients, has no `callId`. It writes no history, because its many
  // entries would hide all others.
  if (caller?.callId) addHistoryEntries(caller, client ? bookings : sessions, client)
  const own = caller?.professional?._id
  if (own) tellLeaders(sessions.flatMap(leaderChanges).filter(([leader]) => leader !== own))
}

/**
 * Tells clients on the waiting list of a session if they can now book it, because their own tags have changed or
 * because they are no longer archived.
 */
export const tellWaitingClients = (changes: readonly ChangeOf<'Clients'>[]) =>
  tellQueues(changes.flatMap(({ before, after }) => (before && after ? clientChanges(before, after) : [])))
