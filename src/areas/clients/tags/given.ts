import type { CommunityGroup } from '@/both/contract/community'
import type { Tag } from '@/both/contract/tags'
import { Tags } from '@/collections'

/** The tags of these names, with all that they give in their turn. */
export const tagsGivenBy = (names: readonly string[], known = new Set<string>()): Tag[] =>
  names.flatMap(name => {
    const tag = known.has(name) ? undefined : Tags.findOne({ name })
    known.add(name)
    if (!tag) return []
    const further = tag.automations.flatMap(each => (each.type === 'clientTags' ? each.tags : []))
    return [tag, ...tagsGivenBy(further, known)]
  })

/** Older groups know their tags by name. */
export const groupsOpenedBy = ({ _id, name }: Tag, groups: readonly CommunityGroup[]) =>
  groups.filter(({ tags }) => tags !== 'all' && (tags.includes(_id) || tags.includes(name)))
