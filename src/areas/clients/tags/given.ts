/**
 * Finds out what follows when a client gets tags. The automations of a tag can add more tags, or replace all tags of
 * the client, and tags decide which groups the client belongs to.
 */
import { tagsOf } from '@/areas/sharing'
import type { CommunityGroup } from '@/both/contract/community'
import type { Tag } from '@/both/contract/tags'
import { Tags } from '@/collections'

/**
 * Returns the tags with these names, and all tags that their automations add. Tags in `known` are skipped, and the
 * names of the returned tags are added to it.
 */
export const tagsGivenBy = (names: readonly string[], known = new Set<string>()): Tag[] =>
  names.flatMap(name => {
    const tag = known.has(name) ? undefined : Tags.findOne({ name })
    known.add(name)
    if (!tag) return []
    const further = tag.automations.flatMap(each => (each.type === 'clientTags' ? each.tags : []))
    return [tag, ...tagsGivenBy(further, known)]
  })

/** Returns the names of the tags that a client has after the automations of the tags `given` have run. */
export const tagsAfter = (names: readonly string[], given: readonly Tag[]) =>
  given
    .flatMap(({ automations }) => automations)
    .reduce((carried, automation) => {
      if (automation.type !== 'clientTags') return carried
      return automation.overWriteTags ? automation.tags : [...carried, ...automation.tags]
    }, names)

/**
 * Returns the names of the tags that a client with the tags `carried` still needs to join the group. Returns an empty
 * list if the client can join.
 */
export const lackingFor = (group: CommunityGroup, carried: readonly string[]) => {
  const asked = tagsOf(group).map(({ name }) => name)
  const lacking = asked.filter(name => !carried.includes(name))
  return group.tagsLogic === 'or' && lacking.length < asked.length ? [] : lacking
}
