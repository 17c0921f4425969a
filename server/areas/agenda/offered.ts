import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { teamOf } from '../../connection/rights'
import { db } from '../../store/store'

type Tags = 'public' | readonly string[]

/**
 * For whom something can be booked, by the ids of tags, of which older pages send the names. One that was deleted stays
 * where it stands: without it, more people would be meant.
 */
export function ownTags(caller: Caller, tags: Tags, held: Tags = 'public') {
  if (tags === 'public') return tags
  const professionalId = teamOf(caller)
  return tags.map(tag => {
    if (held !== 'public' && held.includes(tag)) return tag
    const known = { $or: [{ _id: tag }, { name: tag, type: 'client' }], professionalId }
    return (
      db.Tags.findOne(known)?._id ??
      refuse('tagDeleted', 'Has elegido una etiqueta que ya no existe. Quítala e inténtalo de nuevo.')
    )
  })
}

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
