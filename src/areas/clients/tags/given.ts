import { tagsOf } from '@/areas/sharing'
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

/** The tags that somebody ends up with who is given these: some bring others, or replace all there are. */
export const tagsAfter = (names: readonly string[], given: readonly Tag[]) =>
  given
    .flatMap(({ automations }) => automations)
    .reduce((carried, automation) => {
      if (automation.type !== 'clientTags') return carried
      return automation.overWriteTags ? automation.tags : [...carried, ...automation.tags]
    }, names)

/** The tags that somebody with these still lacks for a group: none, where the group asks for none. */
export const lackingFor = (group: CommunityGroup, carried: readonly string[]) => {
  const asked = tagsOf(group).map(({ name }) => name)
  const lacking = asked.filter(name => !carried.includes(name))
  return group.tagsLogic === 'or' && lacking.length < asked.length ? [] : lacking
}
