import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import { presentMember } from '../../connection/rights'
import { forMany } from '../../work/forMany'
import { daysAfter, forDay } from '../../time/plannedDays'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { recalculateComplianceClient } from '../progress'
import { isAdapted, withdraw } from '../tasks'
import { isMember } from './members'
import { contentOf, linkTo, putOnCalendar, userOf } from './posts'

/** Puts a post onto a member's calendar, on its day wherever that person lives. Belongs into a transaction. */
function planPost(client: Client, post: CommunityPost, group: CommunityGroup) {
  const { _id: clientId, userId } = client
  // Also what somebody has taken off again stays so when the work begins anew.
  const known = db.CalEvents.findOne({ clientId, calEventCommunityOrigin: post._id })
  if (known || !isMember(client, group)) return
  const by = giverIn(group, post.owner)
  const zones = [zoneOf(userId, userOf(by)), zoneOf(userOf(by))] as const
  const day = forDay(post.day!, [...zones])
  putOnCalendar(client, { ...contentOf(post), ...linkTo(post, group), professionalId: by, ...day })
  recalculateComplianceClient(clientId)
}

export const planningPost = forMany<string, string>('planPost', postId => clientId => {
  // It may be deleted while the first members are getting it.
  const post = db.CalEventsCommunity.findOne(postId)
  const group = post && db.CommunityGroups.findOne(post.groupId)
  const client = db.Clients.findOne(clientId)
  if (group && client) planPost(client, post, group)
})

/**
 * With a post goes what it has put onto the calendars and is still to be done there, but for what was adapted for one
 * member. Belongs into a transaction.
 */
export function unplanPost({ _id, day, programTask }: CommunityPost) {
  if (!day || programTask) return
  const planned = { calEventCommunityOrigin: _id, day, completed: false, removed: { $ne: true } }
  const events = db.CalEvents.find(planned, { fields: { _id: 1 } })
  if (events.length)
    unplanning.note(
      _id,
      undefined,
      events.map(event => event._id),
    )
}
const unplanning = forMany<undefined, string>('unplanPost', () => eventId => {
  const event = db.CalEvents.findOne(eventId)!
  const { clientId, day, completed } = event
  if (completed || isAdapted(event) || day! < dayIn(zoneOf(db.Clients.findOne(clientId)?.userId))) return
  withdraw(event)
  recalculateComplianceClient(clientId)
})

/** What was planned in a group for today or later, wherever somebody lives. */
export const comingPosts = (groupId: string) =>
  db.CalEventsCommunity.find(
    { groupId, day: { $gte: daysAfter(dayIn('UTC'), -1) }, programTask: { $exists: false } },
    { fields: { _id: 1 } },
  ).map(({ _id }) => _id)

/** For whoever joins a group after something was planned in it. Belongs into a transaction. */
export function planComingPost(client: Client, postId: string, group: CommunityGroup) {
  const post = db.CalEventsCommunity.findOne(postId)
  const isToCome = post && post.day! >= dayIn(zoneOf(client.userId))
  if (isToCome && looksAfter(giverIn(group, post.owner), client)) planPost(client, post, group)
}

/**
 * For whoever leaves a group: what was planned there, by the posts that are still to come, is gone as if it had never
 * come. Belongs into a transaction.
 */
export function leavePosts({ _id: clientId, userId }: Client, coming: readonly string[]) {
  const ofPosts = { clientId, calEventCommunityOrigin: { $in: coming } }
  const planned = { ...ofPosts, idClientProgram: { $exists: false }, completed: false }
  const day = { $gte: dayIn(zoneOf(userId)) }
  for (const event of db.CalEvents.find({ ...planned, day, removed: { $ne: true } })) {
    const post = db.CalEventsCommunity.findOne(event.calEventCommunityOrigin)
    if (post?.day === event.day && !isAdapted(event)) withdraw(event)
  }
}

/** What somebody has given to a group who has left the team since is the owner's, also for whoever joins later. */
export const giverIn = ({ owner }: CommunityGroup, by = owner) => (presentMember(owner, by) ? by : owner)

/** The owner looks after everybody, a colleague after the own clients. */
export const looksAfter = (by: string, { subscriptionData }: Client) =>
  by === subscriptionData.professionalId || !!subscriptionData.collaboratorId?.includes(by)
