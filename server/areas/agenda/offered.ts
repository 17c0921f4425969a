import type { Caller } from '../../connection/caller'
import { teamOf } from '../../connection/rights'
import { db } from '../../store/store'

export const ownTags = (caller: Caller, tags: 'public' | readonly string[]) =>
  tags === 'public'
    ? tags
    : db.Tags.find({
        $or: [{ _id: { $in: [...tags] } }, { name: { $in: [...tags] }, type: 'client' }],
        professionalId: teamOf(caller),
      }).map(({ _id }) => _id)
