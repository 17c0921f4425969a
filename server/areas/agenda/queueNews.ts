import { isFull } from '@/both/bookingLimits'
import type { LiveSession } from '@/both/contract/liveSessions'
import { isSame } from '@/both/edits'
import { db } from '../../store/store'
import { onNews, type Noted } from '../../work/dueWork'
import { NOT_ARCHIVED } from '../sharing'
import { writeToClient, writeToQueue } from './letters'
import type { SessionChange } from './participants'
import { isMoved } from './placeNews'

/** Nobody finds a place in what is closed for bookings either. */
const hasNoPlace = (session: LiveSession) => !session.public || isFull(session)
const stateOf = (session: LiveSession) => {
  const { date, duration, removed = false } = session
  return { date, duration, removed, isFull: hasNoPlace(session) }
}
type State = ReturnType<typeof stateOf>

/** What those may want to know who wait for a place. */
export const queueChanges = ({ before, after }: SessionChange): Noted<State>[] =>
  !before || isSame(stateOf(before), stateOf(after)) ? [] : [[after._id, after._id, stateOf(before)]]

export const tellQueues = onNews<State>('changedSession', (sessionId, [[, before]]) => {
  const session = db.LiveSessions.findOne(sessionId)
  if (!session) return
  const { removed, clientsQueue = [] } = session
  const news = removed ? 'deletedForQueue' : isMoved(before, session) && 'movedForQueue'
  const waiting = { ...NOT_ARCHIVED, userId: { $in: clientsQueue } }
  if (news) for (const { _id } of db.Clients.find(waiting)) writeToClient(_id, sessionId, news)
  if (before.isFull && !hasNoPlace(session)) writeToQueue(session)
})
