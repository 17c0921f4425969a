/**
 * Before every commit, decides who is told about changed sessions, and what the history stores. So each method that
 * changes sessions only has to change them.
 */
import type { Client } from '@/both/contract/clients'
import { currentCaller } from '../../connection/currentCaller'
import { beforeCommit } from '../../store/store'
import { addHistoryEntries } from './historyEntries'
import { tellOfBookings } from './clientBookings'
import { leaderChanges, tellLeaders } from './leaderNews'
import type { SessionChange } from './participants'
import { placeChanges, tellClients } from './placeNews'
import { queueChanges, tellQueues, clientChanges } from './queueNews'

beforeCommit(changes => {
  const sessions = changes.flatMap(({ collection, before, after }) =>
    collection === 'LiveSessions' && after ? ({ before, after } as SessionChange) : [],
  )
  if (!sessions.length) return
  const caller = currentCaller()
  const client = caller?.role === 'client' ? caller.client : undefined
  // A client who buys or ends a program changes its sessions, too. Those are not public, and not bookings.
  const isBooking = ({ after }: SessionChange) => !!client && !!after.public
  const bookings = sessions.filter(isBooking)
  tellOfBookings(bookings.flatMap(placeChanges))
  tellClients(sessions.filter(change => !isBooking(change)).flatMap(placeChanges))
  tellQueues(sessions.flatMap(queueChanges))
  // Without a call id, the sessions were changed by work in the background, such as giving a program to many clients.
  // Its many entries would hide all others in the history.
  if (caller?.callId) addHistoryEntries(caller, client ? bookings : sessions, client)
  const own = caller?.professional?._id
  if (own) tellLeaders(sessions.flatMap(leaderChanges).filter(([leader]) => leader !== own))
})

/** A change of a client, such as other tags, may decide whether the client can book a session that was full. */
beforeCommit(changes =>
  tellQueues(
    changes.flatMap(({ collection, before, after }) =>
      collection === 'Clients' && before && after ? clientChanges(before as Client, after as Client) : [],
    ),
  ),
)
