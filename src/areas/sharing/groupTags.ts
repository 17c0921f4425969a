import type { CommunityGroup } from '@/both/contract/community'
import { Tags } from '@/collections'

/**
 * Returns the tags of a group. Older groups store the names of their tags instead of the ids. If a group requires all
 * of its tags and one tag was deleted, returns an empty list, because no client can belong to this group.
 */
export const tagsOf = ({ tags, tagsLogic }: Pick<CommunityGroup, 'tags' | 'tagsLogic'>) => {
  if (tags === 'all') return []
  const known = tags.flatMap(tag => Tags.findOne(tag) ?? Tags.findOne({ name: tag }) ?? [])
  return tagsLogic === 'or' || known.length === tags.length ? known : []
}
