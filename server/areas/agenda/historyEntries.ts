/**
 * Writes the history of the agenda (`ActivityHistory`): which sessions the team has created, edited or deleted, and
 * which clients have booked or canceled a place. `sessionChanges.ts` calls `addHistoryEntries` before every commit.
 */
import type { SessionActivity } from '@/both/contract/agendaItems'
import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import { isSame } from '@/both/edits'
import { fullName } from '@/both/people'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { db } from '../../store/store'
import { groupBySeries } from './groupBySeries'
import { withoutParticipants, findDifferences, participantsOf, type SessionChange } from './participants'

type HistoryEntry = readonly [type: SessionActivity['type'], clientId?: string]

/**
 * Returns the entries for a change of a session. An edit by the team is a single entry, even if it adds and removes
 * participants. Edits are recognized by a new `updatedAt`, which bookings do not change.
 */
function entriesFor({ before, after }: SessionChange, byClient?: Client): HistoryEntry[] {
  if (!byClient && !before) return [['create']]
  if (!byClient && !isSame(before?.updatedAt, after.updatedAt)) return [[after.removed ? 'delete' : 'edit']]
  const participants = participantsOf(after)
  const changed = findDifferences(participantsOf(before), participants)
  if (changed.length || !byClient) return changed.map(id => [participants.has(id) ? 'book' : 'cancel', id])
  const [wasWaiting, isWaiting] = [before, after].map(
    each => each?.clientsQueue?.includes(byClient.userId!) ?? false,
  )
  return wasWaiting === isWaiting ? [] : [[isWaiting ? 'queue_up' : 'queue_down', byClient._id]]
}

const formerFields = ({ title, date, participants }: LiveSession) => ({ title, date, participants })

/**
 * Adds a history entry for each change. If several sessions of a series were changed in the same way, they get a single
 * entry. `byClient`: the client who has made the changes. Undefined: a team member has made them.
 */
export function addHistoryEntries(caller: Caller, changes: readonly SessionChange[], byClient?: Client) {
  const { professional, teamId } = caller
  const entries = changes
    .flatMap(change => {
      const { before, after: session } = change
      return entriesFor(change, byClient).map(([type, clientId]) => ({ type, clientId, before, session }))
    })
    .sort((one, other) => +(one.before ?? one.session).date - +(other.before ?? other.session).date)
  for (const [first, ...later] of groupBySeries(entries, ({ type, clientId }) => `${type} ${clientId}`)) {
    const { type, clientId, before, session } = first
    const client = db.Clients.findOne(clientId ?? '')
    if (!teamId || (clientId && !client)) continue
    db.ActivityHistory.insert({
      professionalId: teamId,
      type,
      doneBy: byClient ? 'client' : 'professional',
      ownerName: professional && fullName(professional),
      ...(client && { clientId, clientName: fullName(client) }),
      ...(type === 'edit' && before && { beforeEdited: formerFields(before) }),
      recurrent: later.length > 0,
      // Clients can read the entry of their booking, so it does not name the other participants.
      liveSession: {
        ...withoutParticipants(session),
        ...(!client && { participants: session.participants }),
      },
      createdAt: now(),
    })
  }
}
