import type { Client } from '@/both/contract/clients'
import { currentCaller } from '../../connection/causer'
import { beforeCommit } from '../../store/store'
import { noteActivity } from './activity'
import { tellOfBookings } from './clientBookings'
import { leaderChanges, tellLeaders } from './leaderNews'
import type { SessionChange } from './participants'
import { placeChanges, tellClients } from './placeNews'
import { queueChanges, tellQueues, waiterChanges } from './queueNews'

/**
 * The only place that decides who is told about changes of sessions, and what the history stores, whatever the cause.
 */
beforeCommit(changes => {
  const sessions = changes.flatMap(({ collection, before, after }) =>
    collection === 'LiveSessions' && after ? ({ before, after } as SessionChange) : [],
  )
  if (!sessions.length) return
  const caller = currentCaller()
  const client = caller?.role === 'client' ? caller.client : undefined
  // If a client buys or ends a program, its sessions are not bookings.
  const isBooking = ({ after }: SessionChange) => !!client && !!after.public
  const bookings = sessions.filter(isBooking)
  tellOfBookings(bookings.flatMap(placeChanges))
  tellClients(sessions.filter(change => !isBooking(change)).flatMap(placeChanges))
  tellQueues(sessions.flatMap(queueChanges))
  // Without a call id, this is work in the background, such as giving a program to many clients. Its many entries would
  // hide all others.
  if (caller?.callId) noteActivity(caller, client ? bookings : sessions, client)
  const own = caller?.professional?._id
  if (own) tellLeaders(sessions.flatMap(leaderChanges).filter(([leader]) => leader !== own))
})

/** Clients on a waiting list may become unable to book, or able again. */
beforeCommit(changes =>
  tellQueues(
    changes.flatMap(({ collection, before, after }) =>
      collection === 'Clients' && before && after ? waiterChanges(before as Client, after as Client) : [],
    ),
  ),
)
