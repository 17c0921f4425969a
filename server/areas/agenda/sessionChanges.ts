import type { Client } from '@/both/contract/clients'
import { presentCauser } from '../../connection/causer'
import { beforeCommit } from '../../store/store'
import { noteActivity } from './activity'
import { tellOfBookings } from './clientBookings'
import { leaderChanges, tellLeaders } from './leaderNews'
import type { SessionChange } from './participants'
import { placeChanges, tellClients } from './placeNews'
import { queueChanges, tellQueues, waiterChanges } from './queueNews'

/** Whatever has changed sessions: here alone it is settled who hears of it, and what the history keeps. */
beforeCommit(changes => {
  const sessions = changes.flatMap(({ collection, before, after }) =>
    collection === 'LiveSessions' && after ? ({ before, after } as SessionChange) : [],
  )
  if (!sessions.length) return
  const caller = presentCauser()
  const client = caller?.role === 'client' ? caller.client : undefined
  // What a program brings or takes along is no booking, whoever has bought it.
  const isBooking = ({ after }: SessionChange) => !!client && !!after.public
  const bookings = sessions.filter(isBooking)
  tellOfBookings(bookings.flatMap(placeChanges))
  tellClients(sessions.filter(change => !isBooking(change)).flatMap(placeChanges))
  tellQueues(sessions.flatMap(queueChanges))
  // What a program given to many brings to each of them would bury all else.
  if (caller?.callId) noteActivity(caller, client ? bookings : sessions, client)
  const own = caller?.professional?._id
  if (own) tellLeaders(sessions.flatMap(leaderChanges).filter(([leader]) => leader !== own))
})

/** Who waits for a place may be unable to book for a while. */
beforeCommit(changes =>
  tellQueues(
    changes.flatMap(({ collection, before, after }) =>
      collection === 'Clients' && before && after ? waiterChanges(before as Client, after as Client) : [],
    ),
  ),
)
