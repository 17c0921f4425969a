/**
 * Clients can do the workout of a post while they are offline. The result may arrive after the post or the group was
 * deleted. Therefore deleted posts and the rules of deleted groups are kept for 92 days.
 */
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import { now } from '../../time/clock'
import { nextNight, repeatWork } from '../../work/dueWork'
import { db } from '../../store/store'

/** How long deleted posts and rules are kept. In ms. */
const KEEPING_TIME = 92 * 24 * 3_600_000

export function storeFormerPost({ comment: _comment, reactions: _reactions, ...post }: CommunityPost) {
  if (post.workout || post.cardio) db.FormerPosts.insert({ ...post, endedAt: now() })
}

/** Stores the rule that decided which clients belonged to the deleted group. */
export const storeFormerRule = ({ _id, owner, tags, tagsLogic }: CommunityGroup) =>
  db.FormerGroups.insert({ _id, owner, tags, tagsLogic, endedAt: now() })

repeatWork('formerPosts', nextNight, () => {
  const old = { endedAt: { $lt: new Date(now().getTime() - KEEPING_TIME) } }
  for (const { _id } of db.FormerPosts.find(old, { fields: { _id: 1 } })) db.FormerPosts.remove(_id)
  for (const { _id } of db.FormerGroups.find(old, { fields: { _id: 1 } })) db.FormerGroups.remove(_id)
})
