/**
 * Finds out what follows when a client gets tags. The automations of a tag can add more tags, or replace all tags of
 * the client, and tags decide which groups the client belongs to.
 */
import { tagsOf } from '@/areas/sharing'
import type { CommunityGroup } from '@/both/contract/community'
import type { Tag } from '@/both/contract/tags'
import { Tags } from '@/collections'

/**
 * Returns the tags with these names, and all tags that their automations add. Skips tags in `knownNames`, and adds the
 * names of the returned tags to `knownNames`.
 */
export const findAddedTags = (names: readonly string[], knownNames = new Set<string>()): Tag[] =>
  names.flatMap(name => {
    const tag = knownNames.has(name) ? undefined : Tags.findOne({ name })
    knownNames.add(name)
    if (!tag) return []
    const more = tag.automations.flatMap(each => (each.type === 'clientTags' ? each.tags : []))
    return [tag, ...findAddedTags(more, knownNames)]
  })

/** Returns the names of the tags that a client has after the automations of `addedTags` have run. */
export const tagNamesAfter = (names: readonly string[], addedTags: readonly Tag[]) =>
  addedTags
    .flatMap(({ automations }) => automations)
    .reduce((carried, automation) => {
      if (automation.type !== 'clientTags' || !automation.tags.length) return carried
      return automation.overWriteTags ? automation.tags : [...carried, ...automation.tags]
    }, names)

/**
 * Returns the names of the tags that a client with `currentTags` still needs to join the group. Returns an empty
 * list if the client can join.
 */
export const missingTagsFor = (group: CommunityGroup, currentTags: readonly string[]) => {
  const required = tagsOf(group).map(({ name }) => name)
  const missing = required.filter(name => !currentTags.includes(name))
  return group.tagsLogic === 'or' && missing.length < required.length ? [] : missing
}
