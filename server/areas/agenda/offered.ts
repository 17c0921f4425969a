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
