/**
 * Clients can train a post of a group while they are offline. The result may arrive after the post or the group was
 * deleted. Therefore deleted posts and the rules of deleted groups are kept for 92 days.
 */
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import { now } from '../../time/clock'
import { nextNight, repeatWork } from '../../work/dueWork'
import { db } from '../../store/store'

/** In ms. */
const KEEPING_TIME = 92 * 24 * 3_600_000

export function storeFormerPost({ comment: _comment, reactions: _reactions, ...post }: CommunityPost) {
  if (post.workout || post.cardio) db.FormerPosts.insert({ ...post, endedAt: now() })
}

/** Keeps the rule by which clients were members of the group. */
export const storeFormerRule = ({ _id, owner, tags, tagsLogic }: CommunityGroup) =>
  db.FormerGroups.insert({ _id, owner, tags, tagsLogic, endedAt: now() })

repeatWork('formerPosts', nextNight, () => {
  const old = { endedAt: { $lt: new Date(now().getTime() - KEEPING_TIME) } }
  for (const { _id } of db.FormerPosts.find(old, { fields: { _id: 1 } })) db.FormerPosts.remove(_id)
  for (const { _id } of db.FormerGroups.find(old, { fields: { _id: 1 } })) db.FormerGroups.remove(_id)
})
