/**
 * Tells clients on the waiting list of a session when a place becomes free, or when the session is moved or deleted.
 */
import { canBook, isFull, isMoved } from '@/both/bookingLimits'
import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import { isSame } from '@/both/edits'
import { db } from '../../store/store'
import { now } from '../../time/clock'
import { debounceNotices, type NoticedChange } from '../../work/dueWork'
import { NOT_ARCHIVED } from '../sharing'
import { mailClient } from './sessionMails'
import { matchesTags, tagsOf } from './sessionTags'
import type { SessionChange } from './participants'

const businessOf = ({ owner }: LiveSession) => {
  const leader = db.Professionals.findOne(owner)
  return db.Professionals.findOne(leader?.subscriptionData?.teamProfessional ?? owner) ?? {}
}

/** Whether clients can't book the session, because it is full or closed for bookings. */
const isUnavailable = (session: LiveSession) =>
  session.removed || !session.public || isFull(session) || !canBook(businessOf(session), session, now())
const stateOf = (session: LiveSession) => {
  const { date, duration, removed = false } = session
  return { date, duration, removed, isFull: isUnavailable(session) }
}
type State = ReturnType<typeof stateOf>

const waitingClients = ({ clientsQueue = [] }: LiveSession) =>
  db.Clients.find({ ...NOT_ARCHIVED, userId: { $in: clientsQueue } })

const mayBook = (session: LiveSession, client: Client) =>
  !client.subscriptionData.archived && matchesTags(session, tagsOf(client))

/**
 * If a client on the waiting list has gained or lost the right to book the session, returns a change for this client.
 * `couldBook`: whether the client had this right before. Without this right, the session counts as full for the client.
 */
const permissionChange = (
  session: LiveSession,
  client: Client,
  couldBook: boolean,
): NoticedChange<State>[] =>
  couldBook === mayBook(session, client)
    ? []
    : [[session._id, client._id, { ...stateOf(session), isFull: !couldBook }]]

/**
 * Returns the changes of a session about which clients on its waiting list may get a mail. Each change contains the
 * previous state of the session. For each client who joins the list, a separate change stores whether the session was
 * full at that time.
 */
export const queueChanges = ({ before, after }: SessionChange): NoticedChange<State>[] => {
  if (!before) return []
  const state = stateOf(before)
  const joining = after.clientsQueue?.filter(userId => !before.clientsQueue?.includes(userId)) ?? []
  const changed = isSame(state, stateOf(after)) ? joining : [after._id, ...joining]
  return [
    ...changed.map(id => [after._id, id, state] as const),
    ...waitingClients(after).flatMap(client => permissionChange(after, client, mayBook(before, client))),
  ]
}

/**
 * Returns a change for each session on whose waiting list the client is, if the client has gained or lost the right to
 * book this session.
 */
export const clientChanges = (before: Client, after: Client) => {
  const toCome = { date: { $gt: now() }, removed: { $ne: true } }
  const awaited = db.LiveSessions.find({ ...toCome, clientsQueue: after.userId ?? '' })
  return awaited.flatMap(session => permissionChange(session, after, mayBook(session, before)))
}

export const tellQueues = debounceNotices<State>('changedSession', (sessionId, changes) => {
  const session = db.LiveSessions.findOne(sessionId)
  if (!session) return
  const known = new Map(changes)
  const before = known.get(sessionId) ?? session
  const news = session.removed ? 'deletedForQueue' : isMoved(before, session) && 'movedForQueue'
  const isFree = !isUnavailable(session)
  for (const client of waitingClients(session)) {
    const { _id, userId } = client
    if (news) mailClient(_id, session, news)
    const wasFull = [sessionId, _id, userId!].some(id => known.get(id)?.isFull)
    if (isFree && wasFull && mayBook(session, client)) mailClient(_id, session, 'free')
  }
})
