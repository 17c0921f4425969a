import type { Caller } from '../../connection/caller'
import { teamOf } from '../../connection/rights'
import { db } from '../../store/store'

export const ownTags = (caller: Caller, tags: 'public' | readonly string[]) =>
  tags === 'public'
    ? tags
    : db.Tags.find({ _id: { $in: [...tags] }, professionalId: teamOf(caller) }).map(({ _id }) => _id)
