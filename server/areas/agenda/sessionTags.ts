import type { Client } from '@/both/contract/clients'
import type { LiveSession } from '@/both/contract/liveSessions'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { teamOf } from '../../rights/rights'
import { db } from '../../store/store'

type Tags = 'public' | readonly string[]

/**
 * Returns the ids of the tags that a client needs to book a session. Pages that run an older version of the application
 * send names instead of ids. `storedTags`: the present tags of the session. They stay even if they were deleted,
 * because without them, more clients could book.
 */
export function findTagIds(caller: Caller, tags: Tags, storedTags: Tags = 'public') {
  if (tags === 'public') return tags
  const professionalId = teamOf(caller)
  return tags.map(tag => {
    if (storedTags !== 'public' && storedTags.includes(tag)) return tag
    const known = { $or: [{ _id: tag }, { name: tag, type: 'client' }], professionalId }
    return db.Tags.findOne(known)?._id ?? refuse('tagDeleted')
  })
}

/** Returns the names and ids of a client's tags. Clients store the names, sessions the ids. */
export const tagsOf = ({ tags = [], subscriptionData: { professionalId } }: Client) =>
  tags.length ? [...tags, ...db.Tags.find({ professionalId, name: { $in: tags } }).map(({ _id }) => _id)] : []

/** Whether a client with these tags may book the session. */
export const matchesTags = (
  { tags = 'public', tagsLogic }: Pick<LiveSession, 'tags' | 'tagsLogic'>,
  clientTags: readonly string[],
) => {
  if (tags === 'public') return true
  const has = (tag: string) => clientTags.includes(tag)
  return tags.length > 0 && (tagsLogic === 'or' ? tags.some(has) : tags.every(has))
}
