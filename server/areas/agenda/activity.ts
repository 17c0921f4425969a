import type { SessionActivity } from '@/both/contract/agendaItems'
import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import { isSame } from '@/both/edits'
import { fullName } from '@/both/people'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { db } from '../../store/store'
import { inSeries } from './inSeries'
import { contentOf, goneOrNew, placesIn, type SessionChange } from './participants'

type Deed = readonly [type: SessionActivity['type'], clientId?: string]

/**
 * Returns what the caller has done to a session. An edit changes `updatedAt`, and is one entry, whomever it adds or
 * removes. A booking leaves `updatedAt` as it is.
 */
function deedsIn({ before, after }: SessionChange, byClient?: Client): Deed[] {
  if (!byClient && !before) return [['create']]
  if (!byClient && !isSame(before?.updatedAt, after.updatedAt)) return [[after.removed ? 'delete' : 'edit']]
  const has = placesIn(after)
  const places = goneOrNew(placesIn(before), has)
  if (places.length || !byClient) return places.map(id => [has.has(id) ? 'book' : 'cancel', id])
  const [waited, waits] = [before, after].map(each => each?.clientsQueue?.includes(byClient.userId!) ?? false)
  return waited === waits ? [] : [[waits ? 'queue_up' : 'queue_down', byClient._id]]
}

const asBefore = ({ title, date, participants }: LiveSession) => ({ title, date, participants })

/** Adds what the caller has done to the history of the team: one entry for a series, with the session as it is now. */
export function noteActivity(caller: Caller, changes: readonly SessionChange[], byClient?: Client) {
  const { professional, teamId } = caller
  const deeds = changes
    .flatMap(change => {
      const { before, after: session } = change
      return deedsIn(change, byClient).map(([type, clientId]) => ({ type, clientId, before, session }))
    })
    .sort((one, other) => +(one.before ?? one.session).date - +(other.before ?? other.session).date)
  for (const [deed, ...later] of inSeries(deeds, ({ type, clientId }) => `${type} ${clientId}`)) {
    const { type, clientId, before, session } = deed
    const client = db.Clients.findOne(clientId ?? '')
    if (!teamId || (clientId && !client)) continue
    db.ActivityHistory.insert({
      ...{ professionalId: teamId, type, doneBy: byClient ? 'client' : 'professional' },
      ownerName: professional && fullName(professional),
      ...(client && { clientId, clientName: fullName(client) }),
      ...(type === 'edit' && before && { beforeEdited: asBefore(before) }),
      recurrent: later.length > 0,
      // The entry of a booking does not name the other participants.
      liveSession: { ...contentOf(session), ...(!client && { participants: session.participants }) },
      createdAt: now(),
    })
  }
}
