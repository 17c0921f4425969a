/** Adds the posts of a group to the calendars of its members, and removes them again. */
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import { presentMember } from '../../rights/rights'
import { defineBulkWork } from '../../work/bulkWork'
import { daysAfter, dayWithMoment } from '../../time/plannedDays'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { recalculateComplianceClient } from '../progress'
import { isAdapted, removeFromCalendar } from '../tasks'
import { isMember } from './members'
import { contentOf, postReference, putOnCalendar, userOf } from './posts'

/** Puts a post on a member's calendar, on the same day in every time zone. Call it inside a transaction. */
function planPost(client: Client, post: CommunityPost, group: CommunityGroup) {
  const { _id: clientId, userId } = client
  // Also finds removed events, which must not come back if this work is repeated after a restart.
  const existingEvent = db.CalEvents.findOne({ clientId, calEventCommunityOrigin: post._id })
  if (existingEvent || !isMember(client, group)) return
  const by = giverIn(group, post.owner)
  const zones = [zoneOf(userId, userOf(by)), zoneOf(userOf(by))] as const
  const day = dayWithMoment(post.day!, [...zones])
  putOnCalendar(client, { ...contentOf(post), ...postReference(post, group), professionalId: by, ...day })
  recalculateComplianceClient(clientId)
}

export const planningPost = defineBulkWork<string, string>('planPost', postId => clientId => {
  // Reads the post again for each member, because the post may be deleted while this work is running.
  const post = db.CalEventsCommunity.findOne(postId)
  const group = post && db.CommunityGroups.findOne(post.groupId)
  const client = db.Clients.findOne(clientId)
  if (group && client) planPost(client, post, group)
})

/**
 * Removes the events of a deleted post from the calendars, unless they are completed or were adapted for one member.
 * Call it inside a transaction.
 */
export function unplanPost({ _id, day, programTask }: CommunityPost) {
  if (!day || programTask) return
  const planned = { calEventCommunityOrigin: _id, day, completed: false, removed: { $ne: true } }
  const events = db.CalEvents.find(planned, { fields: { _id: 1 } })
  if (events.length)
    unplanning.enqueue(
      _id,
      undefined,
      events.map(event => event._id),
    )
}
const unplanning = defineBulkWork<undefined, string>('unplanPost', () => eventId => {
  const event = db.CalEvents.findOne(eventId)!
  const { clientId, day, completed } = event
  if (completed || isAdapted(event) || day! < dayIn(zoneOf(db.Clients.findOne(clientId)?.userId))) return
  removeFromCalendar(event)
  recalculateComplianceClient(clientId)
})

/** Returns the ids of the posts of a group that are planned for today or later, in any time zone. */
export const comingPosts = (groupId: string) =>
  db.CalEventsCommunity.find(
    { groupId, day: { $gte: daysAfter(dayIn('UTC'), -1) }, programTask: { $exists: false } },
    { fields: { _id: 1 } },
  ).map(({ _id }) => _id)

/** Puts a coming post on the calendar of a client who joins the group. Call it inside a transaction. */
export function planComingPost(client: Client, postId: string, group: CommunityGroup) {
  const post = db.CalEventsCommunity.findOne(postId)
  const isComing = post && post.day! >= dayIn(zoneOf(client.userId))
  if (isComing && looksAfter(giverIn(group, post.owner), client)) planPost(client, post, group)
}

/**
 * Removes the coming posts of a group (`coming`) from the calendar of a client who leaves the group. Events that the
 * client has completed, or that were changed for this client, stay. Call it inside a transaction.
 */
export function removeComingPosts({ _id: clientId, userId }: Client, coming: readonly string[]) {
  const ofPosts = { clientId, calEventCommunityOrigin: { $in: coming } }
  const planned = { ...ofPosts, idClientProgram: { $exists: false }, completed: false }
  const day = { $gte: dayIn(zoneOf(userId)) }
  for (const event of db.CalEvents.find({ ...planned, day, removed: { $ne: true } })) {
    const post = db.CalEventsCommunity.findOne(event.calEventCommunityOrigin)
    if (post?.day === event.day && !isAdapted(event)) removeFromCalendar(event)
  }
}

/** Returns the trainer `by`, or the owner of the team if this trainer has left the team. */
export const giverIn = ({ owner }: CommunityGroup, by = owner) => (presentMember(owner, by) ? by : owner)

/** Whether a trainer looks after a client. The owner looks after all clients of the team. */
export const looksAfter = (by: string, { subscriptionData }: Client) =>
  by === subscriptionData.professionalId || !!subscriptionData.collaboratorId?.includes(by)
