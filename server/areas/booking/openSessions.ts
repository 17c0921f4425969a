import type { LiveSession } from '@/both/contract/liveSessions'
import type { Client } from '@/both/contract/clients'
import type { Selector } from '@/both/selector/types'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { membersOf } from '../../connection/rights'
import { shownSession } from '../../connection/shownPlan'
import { db } from '../../store/store'

export const clientOf = (caller: Caller): Client =>
  caller.client ?? refuse('notAllowed', 'No tienes permiso para hacer esto.')

/** Sessions name the tags of those who can book by id, clients carry the names. */
export const tagsOf = ({ tags = [], subscriptionData: { professionalId } }: Client) =>
  tags.length ? [...tags, ...db.Tags.find({ professionalId, name: { $in: tags } }).map(({ _id }) => _id)] : []

/** Whether a session that can be booked is meant for a client with these tags. */
export const isMeant = (
  { tags = 'public', tagsLogic }: Pick<LiveSession, 'tags' | 'tagsLogic'>,
  own: readonly string[],
) => {
  if (tags === 'public') return true
  const has = (tag: string) => own.includes(tag)
  return tags.length > 0 && (tagsLogic === 'or' ? tags.some(has) : tags.every(has))
}

/**
 * The sessions of the client's trainers in which the client takes part, or which the client can book: an hour that
 * somebody else has booked is none of them. As they are stored, for whoever shows only a few of many.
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
  }).filter(session => session.participants?.includes(client._id) || isMeant(session, tags))
}

export const openSessions = (client: Client, selector: Selector = {}) =>
  findOpenSessions(client, selector).map(shownSession(client))

export const openSession = (client: Client, sessionId: string) =>
  openSessions(client, { _id: sessionId })[0] ?? refuse('notFound', 'Esta sesión ya no existe.')
