import type { CalEvent, NewCalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import { now } from '../../time/clock'
import type { Caller } from '../../connection/caller'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { presentMember } from '../../connection/rights'
import { forMany } from '../../work/forMany'
import { daysAfter, forDay } from '../../time/plannedDays'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { exercisesOf } from '../exercises'
import { recalculateComplianceClient } from '../progress'
import { FOR_MEMBERS, groupFor, isMember } from './members'

function postFor(client: Client, postId: string) {
  const post = db.CalEventsCommunity.findOne(postId)
  const group = post && db.CommunityGroups.findOne(post.groupId)
  return group && isMember(client, group) ? { post, group } : undefined
}

/** Whether somebody has shown a result to a group that the caller may see as well. */
export const isSharedWith = (caller: Caller, { shareWithGroup, calEventCommunityGroup }: CalEvent) =>
  !!shareWithGroup && !!groupFor(caller, calEventCommunityGroup ?? '')

/** The group that an event comes from; nothing once it is gone, or the caller has left it. */
export const groupOfEvent = (caller: Caller, { calEventCommunityGroup }: CalEvent) => {
  const group = calEventCommunityGroup ? groupFor(caller, calEventCommunityGroup) : undefined
  return group ? db.CommunityGroups.find(group._id, FOR_MEMBERS) : []
}

/** What an event says of the group from which it comes. */
export const originIn = ({ _id, name, permissions }: CommunityGroup) => ({
  calEventCommunityGroup: _id,
  communityOriginName: name,
  clientPublications: !!permissions?.clientPublications,
})

const linkTo = (post: CommunityPost, group: CommunityGroup) => ({
  ...originIn(group),
  calEventCommunityOrigin: post._id,
  clientPublications: !!post.clientPublications,
})

const userOf = (professionalId: string) => db.Professionals.findOne(professionalId)?.userId

/** What a program has put onto a client's calendar for the day that was posted, wherever it was moved since. */
const programTaskOf = ({ _id: clientId, userId }: Client, { programTask: task, day }: CommunityPost) =>
  task &&
  db.CalEvents.find({
    ...{ clientId, programOrigin: task.programId, 'programTask.id': task.id, removed: { $ne: true } },
  }).find(
    ({ programTask, professionalId }) =>
      dayIn(zoneOf(userId, userOf(professionalId)), programTask!.date) === day,
  )

/** What stands on a client's calendar for a post. What a program has brought belongs to the post from now on. */
export function eventOfPost(client: Client, post: CommunityPost, group: CommunityGroup) {
  const link = { clientId: client._id, calEventCommunityOrigin: post._id }
  const taken = db.CalEvents.findOne({ ...link, removed: { $ne: true } })
  const found = taken ?? programTaskOf(client, post)
  if (found && !taken) db.CalEvents.change(found._id, event => Object.assign(event, linkTo(post, group)))
  return found
}

const contentOf = ({ workout, cardio, videoSession: video }: CommunityPost): Partial<CalEvent> => {
  if (workout) return { title: workout.name, workout }
  if (cardio) return { title: cardio.title, activity: cardio.activity, cardioText: cardio.cardioText }
  const { _id: videoSessionId, name: title, url, description } = video!
  return { title, videoSessionId, url, description }
}

type Day = Pick<CalEvent, 'day' | 'date'>
/** Gives the event's id. */
const putOnCalendar = (
  client: Client,
  post: CommunityPost,
  group: CommunityGroup,
  event: Day & Pick<CalEvent, 'professionalId'> & Partial<CalEvent>,
) =>
  db.CalEvents.insert({
    ...{ clientId: client._id, type: post.type as CalEvent['type'] },
    ...(contentOf(post) as Pick<CalEvent, 'title'>),
    ...linkTo(post, group),
    ...{ ...event, completed: false, removed: false, createdAt: now(), updatedAt: now() },
  })

/** Puts what was posted in a group onto the calendar of a member, once: whoever takes it again gets the same event. */
export function takeOverPost(
  caller: Caller,
  client: Client,
  postId: string,
  { type, day, date }: Pick<NewCalEvent, 'type'> & Day,
) {
  const { post, group } = postFor(client, postId) ?? refuse('notFound', 'Esta publicación ya no existe.')
  if (post.type !== type) return refuse('notAllowed', 'No tienes permiso para hacer esto.')
  const taken = eventOfPost(client, post, group)
  if (taken) return taken._id
  const { professionalId } = client.subscriptionData
  const own = { _id: caller.newId(), byClient: true }
  return putOnCalendar(client, post, group, { ...own, professionalId, day, date })
}

/** Puts a post onto a member's calendar, on its day wherever that person lives. Belongs into a transaction. */
function planPost(client: Client, post: CommunityPost, group: CommunityGroup) {
  const { _id: clientId, userId } = client
  // Also what somebody has taken off again stays so when the work begins anew.
  const known = db.CalEvents.findOne({ clientId, calEventCommunityOrigin: post._id })
  if (known || !isMember(client, group)) return
  const by = giverIn(group, post.owner)
  const zones = [zoneOf(userId, userOf(by)), zoneOf(userOf(by))] as const
  putOnCalendar(client, post, group, { professionalId: by, ...forDay(post.day!, [...zones]) })
  recalculateComplianceClient(clientId)
}

export const planningPost = forMany<string, string>('planPost', postId => clientId => {
  // It may be deleted while the first members are getting it.
  const post = db.CalEventsCommunity.findOne(postId)
  const group = post && db.CommunityGroups.findOne(post.groupId)
  const client = db.Clients.findOne(clientId)
  if (group && client) planPost(client, post, group)
})

/** With a post goes what it has put onto the calendars and is still to be done there. Belongs into a transaction. */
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
  const { clientId, day, completed } = db.CalEvents.findOne(eventId)!
  if (completed || day! < dayIn(zoneOf(db.Clients.findOne(clientId)?.userId))) return
  db.CalEvents.change(eventId, event => Object.assign(event, { removed: true, updatedAt: now() }))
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
    if (post?.day !== event.day) continue
    const gone = { removed: true, calEventCommunityOrigin: undefined, updatedAt: now() }
    db.CalEvents.change(event._id, draft => Object.assign(draft, gone))
  }
}

/** What somebody has given to a group who has left the team since is the owner's, also for whoever joins later. */
export const giverIn = ({ owner }: CommunityGroup, by = owner) => (presentMember(owner, by) ? by : owner)

/** The owner looks after everybody, a colleague after the own clients. */
export const looksAfter = (by: string, { subscriptionData }: Client) =>
  by === subscriptionData.professionalId || !!subscriptionData.collaboratorId?.includes(by)

export const publications = definePublications({
  calEventsCommunityById(caller, postId) {
    const found = caller.client && postFor(caller.client, postId)
    if (!found) return {}
    const { post, group } = found
    return {
      CalEventsCommunity: [post],
      CommunityGroups: db.CommunityGroups.find(group._id, FOR_MEMBERS),
      ...exercisesOf(caller, post.workout?.exercises),
    }
  },
})
