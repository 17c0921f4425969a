import type { Client } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { membersOf } from '../../rights/rights'
import { shownSession } from '../../rights/shownPlan'
import { db } from '../../store/store'
import { matchesTags, tagsOf } from '../agenda'

export const clientOf = (caller: Caller): Client => caller.client ?? refuse('notAllowed')

/**
 * Returns the sessions in which the client takes part, or which the client can book. Leaves out sessions that other
 * clients have booked from an offer. The sessions have all stored fields: apply `shownSession` before you send them to
 * the client.
 */
export function findOpenSessions(client: Client, selector: Selector) {
  const tags = tagsOf(client)
  const mayJoin = !client.subscriptionData.archived
  return db.LiveSessions.find({
    $and: [
      selector,
      {
        owner: { $in: membersOf(client.subscriptionData.professionalId) },
        removed: { $ne: true },
        $or: [
          { participants: client._id },
          ...(mayJoin ? [{ public: true, fromAppointment: { $exists: false } }] : []),
        ],
      },
    ],
  }).filter(session => session.participants?.includes(client._id) || matchesTags(session, tags))
}

/** Returns the open sessions without what the client may not read, such as who else waits for a place. */
export const findShownSessions = (client: Client, selector: Selector = {}) =>
  findOpenSessions(client, selector).map(shownSession(client))

export const findShownSession = (client: Client, sessionId: string) =>
  findShownSessions(client, { _id: sessionId })[0] ?? refuse('notFound')
