import type { CommunityGroup } from '@/both/contract/community'
import { Tags } from '@/collections'

/**
 * Returns the tags of a group. Older groups store names instead of ids. Empty if the group requires all of its tags and
 * one of them was deleted: nobody can belong to the group then.
 */
export const tagsOf = ({ tags, tagsLogic }: Pick<CommunityGroup, 'tags' | 'tagsLogic'>) => {
  if (tags === 'all') return []
  const known = tags.flatMap(tag => Tags.findOne(tag) ?? Tags.findOne({ name: tag }) ?? [])
  return tagsLogic === 'or' || known.length === tags.length ? known : []
}
