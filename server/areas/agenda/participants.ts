import type { LiveSession } from '@/both/contract/agenda'
import { now } from '../../clock'
import { db } from '../../store/store'
import { giveBack, payByVoucher } from '../agenda-items/vouchers'

/** What the calendars hold of a session; who has booked it when stays with the session itself. */
const copyFor = ({ participantsLog: _log, ...session }: LiveSession) => ({
  title: session.title,
  date: session.date,
  payload: session,
  updatedAt: now(),
})

/**
 * Brings the calendars of all clients in step with a session: to be called after every change of it. Who takes part
 * no more loses the event, unless it is done already.
 */
export function updateCalendars(sessionId: string) {
  const session = db.LiveSessions.findOne(sessionId)!
  const missing = new Set(session.removed ? [] : session.participants)
  const events = { 'payload._id': sessionId, type: 'liveSession', removed: { $ne: true } } as const
  for (const { _id, clientId, completed } of db.CalEvents.find(events)) {
    if (missing.delete(clientId)) db.CalEvents.change(_id, draft => Object.assign(draft, copyFor(session)))
    else if (!completed) db.CalEvents.change(_id, draft => Object.assign(draft, { removed: true }))
  }
  for (const clientId of missing) {
    db.CalEvents.insert({
      clientId,
      professionalId: session.owner,
      type: 'liveSession',
      completed: false,
      removed: false,
      createdAt: now(),
      ...copyFor(session),
    })
  }
}

/** Gives the session these participants; whoever was one already keeps the booking as it is. */
export function setParticipants(session: LiveSession, clientIds: readonly string[]) {
  const before = new Set(session.participants)
  const after = new Set(clientIds)
  const log = (session.participantsLog ?? []).map(entry =>
    before.has(entry.clientId) && !after.has(entry.clientId) ? { ...giveBack(entry), canceled: true } : entry,
  )
  const added = clientIds.filter(clientId => !before.has(clientId))
  const booked = { canceled: false, bookedBy: 'professional' as const, bookedDate: now() }
  session.participants = [...after]
  session.participantsLog = [
    ...log.filter(({ clientId }) => !added.includes(clientId)),
    ...added.map(clientId => ({ clientId, ...booked, ...payByVoucher(session, clientId) })),
  ]
}

export function joinSession(sessionId: string, joining: string) {
  const userId = db.Clients.findOne(joining)?.userId
  db.LiveSessions.change(sessionId, draft => {
    setParticipants(draft, [...(draft.participants ?? []), joining])
    if (draft.clientsQueue) draft.clientsQueue = draft.clientsQueue.filter(waiting => waiting !== userId)
  })
  updateCalendars(sessionId)
}

export function leaveSession(sessionId: string, leaving: string) {
  const session = db.LiveSessions.findOne(sessionId)
  if (!session?.participants?.includes(leaving)) return
  const staying = session.participants.filter(clientId => clientId !== leaving)
  db.LiveSessions.change(sessionId, draft => setParticipants(draft, staying))
  updateCalendars(sessionId)
}
