/**
 * Links the posts of a group to events on the calendars of its members. A member who starts the workout of a post gets
 * an event with the id of the post (`calEventCommunityOrigin`). If a program has already put this workout on the
 * member's calendar, the existing event is linked instead.
 */
import type { CalEvent, NewCalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup, CommunityPost } from '@/both/contract/community'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { exercisesOf } from '../exercises'
import { FOR_MEMBERS, groupFor, isMember } from './members'

/**
 * Returns a post whose workout the client may do, even if the post was deleted. `group` is missing if the post or its
 * group was deleted.
 */
function findTrainablePost(client: Client, postId: string) {
  const existingPost = db.CalEventsCommunity.findOne(postId)
  const post = existingPost ?? db.FormerPosts.findOne(postId)
  if (!post) return undefined
  const group = db.CommunityGroups.findOne(post.groupId)
  const rule = group ?? db.FormerGroups.findOne(post.groupId)
  return rule && isMember(client, rule) ? { post, group: existingPost && group } : undefined
}

/** Whether a client has shared the result with a group that the caller may see. */
export const isSharedWith = (caller: Caller, { shareWithGroup, calEventCommunityGroup }: CalEvent) =>
  !!shareWithGroup && !!groupFor(caller, calEventCommunityGroup ?? '')

/** Returns a list with the event's group. The list is empty if the group was deleted or is hidden from the caller. */
export const groupOfEvent = (caller: Caller, { calEventCommunityGroup }: CalEvent) => {
  const group = calEventCommunityGroup ? groupFor(caller, calEventCommunityGroup) : undefined
  return group ? db.CommunityGroups.find(group._id, FOR_MEMBERS) : []
}

/** The fields by which an event refers to its group. */
export const groupReference = ({ _id, name, permissions }: CommunityGroup) => ({
  calEventCommunityGroup: _id,
  communityOriginName: name,
  clientPublications: !!permissions?.clientPublications,
})

/** The fields by which an event refers to a post and its group. */
export const postReference = (post: CommunityPost, group: CommunityGroup) => ({
  ...groupReference(group),
  calEventCommunityOrigin: post._id,
  clientPublications: !!post.clientPublications,
})

const belongsToOther = ({ calEventCommunityGroup: groupId }: CalEvent, group: CommunityGroup) =>
  !!groupId && groupId !== group._id

export const userOf = (professionalId: string) => db.Professionals.findOne(professionalId)?.userId

/**
 * Finds the event that a program has created on the client's calendar for the task of a post. The event may have been
 * moved to another day since then.
 */
function findProgramEvent(client: Client, { programTask: task, day }: CommunityPost) {
  const { _id: clientId, userId, programs = [] } = client
  if (!task) return undefined
  // Uses the time zone in which the event was planned, because the client may be in another time zone now.
  const zoneFor = ({ idClientProgram, professionalId }: CalEvent) =>
    programs.find(held => held.idClientProgram === idClientProgram)?.timeZone ??
    zoneOf(userId, userOf(professionalId))
  return db.CalEvents.find({
    clientId,
    programOrigin: task.programId,
    'programTask.id': task.id,
    removed: { $ne: true },
  }).find(event => dayIn(zoneFor(event), event.programTask!.date) === day)
}

const findLinkedEvent = (clientId: string, postId: string) =>
  db.CalEvents.findOne({ clientId, calEventCommunityOrigin: postId, removed: { $ne: true } })

/**
 * Returns the event on the client's calendar that belongs to a post. If no event is linked to the post yet, finds the
 * event that a program has created for the same task, and links this event to the post. A completed event of another
 * group is returned, but not linked, because only that group may see the result.
 */
export function eventOfPost(client: Client, post: CommunityPost, group?: CommunityGroup) {
  const linkedEvent = findLinkedEvent(client._id, post._id)
  const found = linkedEvent ?? findProgramEvent(client, post)
  if (found && !linkedEvent && group && !(found.completed && belongsToOther(found, group)))
    linkEvent(found, post, group)
  return found
}
const linkEvent = ({ _id }: CalEvent, post: CommunityPost, group: CommunityGroup) =>
  db.CalEvents.change(_id, event => Object.assign(event, postReference(post, group)))

/**
 * Links the event that a program has created on the client's calendar to a post. The client can then share the result
 * with the group.
 */
export function linkPost(client: Client, post: CommunityPost, group: CommunityGroup) {
  const found = findLinkedEvent(client._id, post._id) ? undefined : findProgramEvent(client, post)
  if (found && !belongsToOther(found, group)) linkEvent(found, post, group)
}

type Content = Pick<CalEvent, 'type' | 'title'> & Partial<CalEvent>
export const contentOf = ({ workout, cardio, videoSession }: CommunityPost): Content => {
  if (workout) return { type: 'workout', title: workout.name, workout }
  if (cardio) {
    const { title, activity, cardioText } = cardio
    return { type: 'cardio', title, activity, cardioText }
  }
  const { _id: videoSessionId, name: title, url, description } = videoSession!
  return { type: 'videoSession', title, videoSessionId, url, description }
}

type SentEvent = Omit<NewCalEvent, 'calEventCommunityOrigin'>
/** Returns the content that the client's device has sent, for a post that this client can no longer read. */
const contentFromDevice = ({ type, title, workout, activity, cardioText }: SentEvent) =>
  type === 'workout'
    ? { type, title, workout: workout ?? { name: title, exercises: [] } }
    : { type, title, activity, cardioText }

type Planned = Content & Pick<CalEvent, 'professionalId' | 'day' | 'date'>
/** Adds an event to the calendar of a client, and returns its id. */
export const putOnCalendar = ({ _id: clientId }: Client, event: Planned) =>
  db.CalEvents.insert({
    ...event,
    clientId,
    completed: false,
    removed: false,
    createdAt: now(),
    updatedAt: now(),
  })

/**
 * Adds a post of a group to the calendar of a member, and returns the id of the event. Repeated calls return the same
 * event. A workout that the client has done offline is always accepted. If its post no longer exists, the event belongs
 * to no group.
 */
export function addPostToCalendar(caller: Caller, client: Client, postId: string, event: SentEvent) {
  const { _id: clientId, subscriptionData } = client
  const { post, group } = findTrainablePost(client, postId) ?? {}
  if (!post && !caller.fromOutbox) return refuse('notFound')
  if (post && post.type !== event.type) return refuse('notAllowed')
  const linkedEvent = post ? eventOfPost(client, post, group) : findLinkedEvent(clientId, postId)
  const existingEvent =
    linkedEvent ?? (caller.fromOutbox && db.CalEvents.findOne({ clientId, formerPost: postId }))
  if (existingEvent) return existingEvent._id
  return putOnCalendar(client, {
    ...(post ? contentOf(post) : contentFromDevice(event)),
    ...(post && group ? postReference(post, group) : { calEventCommunityOrigin: postId }),
    _id: caller.newId(),
    byClient: true,
    professionalId: subscriptionData.professionalId,
    day: event.day,
    date: event.date,
  })
}

export const publications = definePublications({
  calEventsCommunityById(caller, postId) {
    const found = caller.client && findTrainablePost(caller.client, postId)
    if (!found) return {}
    const { post, group } = found
    return {
      CalEventsCommunity: [post],
      CommunityGroups: group ? db.CommunityGroups.find(group._id, FOR_MEMBERS) : [],
      ...exercisesOf(caller, post.workout?.exercises),
    }
  },
})
