import type { CommunityGroup } from '@/both/contract/community'
import { Tags } from '@/collections'

/** A group names its tags by their ids, an older one by their names. Without one of those that had to come together, nobody is meant. */
export const tagsOf = ({ tags, tagsLogic }: Pick<CommunityGroup, 'tags' | 'tagsLogic'>) => {
  if (tags === 'all') return []
  const known = tags.flatMap(tag => Tags.findOne(tag) ?? Tags.findOne({ name: tag }) ?? [])
  return tagsLogic === 'or' || known.length === tags.length ? known : []
}
