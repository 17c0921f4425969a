import type { LiveSession } from '@/both/contract/liveSessions'
import type { SessionActivity } from '@/both/contract/agendaItems'
import { fullName } from '@/both/people'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { professionalSide, teamOf } from '../../connection/rights'
import { db } from '../../store/store'
import { contentOf } from './participants'

/** Keeps what somebody has done to a booking, with the session as it is afterwards, but for who else takes part. */
export function noteActivity(
  caller: Caller,
  type: SessionActivity['type'],
  sessionId: string,
  clientId: string,
) {
  const liveSession = contentOf(db.LiveSessions.findOne(sessionId)!)
  const client = db.Clients.findOne(clientId) ?? refuse('notFound', 'No hemos encontrado a este cliente.')
  db.ActivityHistory.insert({
    _id: caller.newId(),
    professionalId: client.subscriptionData.professionalId,
    type,
    doneBy: caller.role === 'client' ? 'client' : 'professional',
    ownerName: caller.professional && fullName(caller.professional),
    clientId,
    clientName: fullName(client),
    liveSession,
    createdAt: now(),
  })
}

/** Keeps what somebody of the team has done to a session, or with it to its series. */
export function noteChange(
  caller: Caller,
  type: 'create' | 'edit' | 'delete',
  { participantsLog: _log, ...liveSession }: LiveSession,
  more: Pick<SessionActivity, 'recurrent' | 'beforeEdited'> = {},
) {
  db.ActivityHistory.insert({
    _id: caller.newId(),
    professionalId: teamOf(caller),
    type,
    doneBy: 'professional',
    ownerName: fullName(professionalSide(caller)),
    liveSession,
    createdAt: now(),
    ...more,
  })
}
