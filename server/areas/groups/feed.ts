/**
 * The feed of a group. Trainers and members add posts and reactions. A trainer can also share a workout or a video from
 * the library, and put it on the calendars of the members.
 */
import type { CommunityGroup, CommunityPost, NewPost } from '@/both/contract/community'
import { copy } from '@/both/frozen'
import { REACTION_KINDS, type Reaction } from '@/both/groupRules'
import { fullName } from '@/both/people'
import { now } from '../../time/clock'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { applyChange } from '../../connection/edits'
import { definePublications } from '../../connection/publications'
import { OF_CLIENTS, OF_PROFESSIONALS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import { teamOf } from '../../rights/rights'
import { defineBulkWork } from '../../work/bulkWork'
import { dayWithMoment } from '../../time/plannedDays'
import { db } from '../../store/store'
import { dayIn, zoneOf } from '../../time/timeZones'
import { inLibrary } from '../library'
import { contentOf, ownFile } from '../messaging'
import { presentClients } from '../sharing'
import { storeFormerPost } from './formerPosts'
import { groupFor, memberIds, ownGroup, permitPublishing } from './members'
import { planningPost, unplanPost } from './plannedPosts'
import { markUnread } from './unread'

/** Returns the id that posts store for their author: the id of the client or professional document, not the user id. */
const authorId = ({ role, client, professional }: Caller) =>
  (role === 'client' ? client : professional)?._id ?? refuse('notAllowed')

/** Returns a post of a group that the caller may see, or throws. */
export const postFor = (caller: Caller, postId: string, groupId?: string) => {
  const post = db.CalEventsCommunity.findOne(postId)
  const isVisible = post && (!groupId || groupId === post.groupId) && groupFor(caller, post.groupId)
  return isVisible ? post : refuse('notFound')
}

type SharedPost = Extract<NewPost, { calEvent: object }>

/** Returns a copy of a library item that is shared in a post. */
function copyLibraryItem(caller: Caller, { type, calEvent: { _id } }: SharedPost): Partial<CommunityPost> {
  const offered = { _id, ...inLibrary(teamOf(caller), true) }
  if (type === 'workout') {
    const workout = db.Workouts.findOne(offered)
    if (workout) return { workout: copy(workout), workoutOnly: true }
  } else {
    const video = db.VideoSessions.findOne(offered)
    const { name, url, description } = video ?? {}
    if (video) return { videoSession: { _id, name: name!, url, description } }
  }
  return refuse('notFound')
}

/**
 * Returns the day of a shared item on the members' calendars. Without `addToCalendar`, the item only appears in the
 * feed.
 */
function calendarDay({ userId }: Caller, { addToCalendar, calEvent: { day, date } }: SharedPost) {
  if (!addToCalendar) return {}
  const zone = zoneOf(userId)
  const chosen = day ?? (date ? dayIn(zone, date) : refuse('noDay'))
  return dayWithMoment(chosen, [zone], date)
}

const storedPost = (caller: Caller, group: CommunityGroup, post: NewPost): Partial<CommunityPost> => {
  if (post.type === 'message') return { comment: post.comment }
  if (post.type === 'image') return { content: contentOf(caller, post.comment).content }
  if (post.type === 'audio') {
    const { _id, meta } = ownFile(caller, 'VoiceNotes', post.comment)
    return { content: _id, duration: (meta as { duration?: string }).duration }
  }
  const clientPublications = !!group.permissions?.clientPublications
  return {
    comment: post.comment,
    clientPublications,
    ...copyLibraryItem(caller, post),
    ...calendarDay(caller, post),
  }
}

const noReactions = () => Object.fromEntries(REACTION_KINDS.map(kind => [kind, []]))

type Post = Omit<CommunityPost, 'createdAt' | 'reactions'>
/**
 * Adds a post to the feed, and marks the group as unread for its members. Posts that are added together need an
 * increasing `place`, by which the feed keeps their order. Call it inside a transaction.
 */
export function addPost(post: Post, place = 0) {
  const createdAt = new Date(now().getTime() + place)
  db.CalEventsCommunity.insert({ ...post, createdAt, reactions: noReactions() })
  markUnread(post)
}

/**
 * Returns the ids of the members on whose calendars the caller may plan. The other members see a shared item only in
 * the feed.
 */
export const plannedMembers = (caller: Caller, group: CommunityGroup) =>
  presentClients(caller, { clients: memberIds(group) }).map(({ _id }) => _id)

export const methods = defineMethods({
  addCalEventCommunity(caller, sent) {
    const group = ownGroup(caller, sent.groupId)
    const isShared = 'calEvent' in sent
    permitPublishing(caller, group)
    if (isShared && caller.role === 'client') refuse('notAllowed')
    const [_id, owner] = [caller.newId(), authorId(caller)]
    addPost({ _id, groupId: group._id, type: sent.type, owner, ...storedPost(caller, group, sent) })
    if (isShared && sent.addToCalendar) planningPost.enqueue(_id, _id, plannedMembers(caller, group))
  },
  updateCalEventCommunity(caller, { calEventCommunityId, comment, groupId, start }) {
    const post = postFor(caller, calEventCommunityId, groupId)
    if (post.owner !== authorId(caller) || post.type === 'image' || post.type === 'audio')
      refuse('notAllowed')
    const changed = applyChange(post.comment ?? '', start, comment)
    db.CalEventsCommunity.change(post._id, draft => (draft.comment = changed))
  },
  removeCalEventCommunity(caller, { _idCalEventCommunity, _groupId }) {
    const post = postFor(caller, _idCalEventCommunity, _groupId)
    if (caller.role !== 'professional' && post.owner !== authorId(caller)) refuse('notAllowed')
    removePost(post._id)
  },
  addReactionToCalEventCommunity(caller, { calEventCommunityId, reactionType }) {
    const own = authorId(caller)
    db.CalEventsCommunity.change(postFor(caller, calEventCommunityId)._id, post => {
      const before = post.reactions?.[reactionType] ?? []
      const others = before.filter(id => id !== own)
      const updated = others.length < before.length ? others : [...before, own]
      post.reactions = { ...noReactions(), ...post.reactions, [reactionType]: updated }
    })
  },
  getReactionsUsers(caller, postId) {
    const { reactions = {} } = postFor(caller, postId)
    const peopleOf = (kind: Reaction) => (reactions[kind] ?? []).flatMap(id => personOf(id) ?? [])
    return Object.fromEntries(REACTION_KINDS.map(kind => [kind, peopleOf(kind)])) as Record<
      Reaction,
      ReturnType<typeof peopleOf>
    >
  },
})

/** Removes the reactions of deleted users from all posts. */
export function removeReactions(isGone: (personId: string) => boolean, ofTeam: { owner?: string } = {}) {
  const groupIds = db.CommunityGroups.find(ofTeam, { fields: { _id: 1 } }).map(({ _id }) => _id)
  for (const { _id, reactions = {} } of db.CalEventsCommunity.find({ groupId: { $in: groupIds } })) {
    if (!Object.values(reactions).some(people => people.some(isGone))) continue
    const remaining = Object.entries(reactions).map(([kind, people]) => [
      kind,
      people.filter(id => !isGone(id)),
    ])
    db.CalEventsCommunity.change(_id, post => (post.reactions = Object.fromEntries(remaining)))
  }
}

/** Returns the name and the picture of a client or a member of the team. */
export const personOf = (id: string) => {
  const client = db.Clients.findOne(id)
  if (client) return { name: fullName(client), imgId: client.imgId }
  const member = db.Professionals.findOne(id)
  return member && { name: fullName(member), imgId: member.personalData?.images?.profileId ?? undefined }
}

/** Removes a post from the feed, and from the calendars of the members. Call it inside a transaction. */
function removePost(postId: string) {
  const post = db.CalEventsCommunity.findOne(postId)
  if (!post) return
  unplanPost(post)
  storeFormerPost(post)
  db.CalEventsCommunity.remove(postId)
}

/** Removes the posts of a group that was deleted. */
export const removingPosts = defineBulkWork('groupPosts', () => removePost)

export const publications = definePublications({
  allCalEventsCommunity(caller, { groupId, limit }) {
    if (!groupFor(caller, groupId)) return {}
    const posts = db.CalEventsCommunity.find({ groupId }, { sort: { createdAt: -1 }, limit })
    const authors = { _id: { $in: [...new Set(posts.map(({ owner }) => owner))] } }
    return {
      CalEventsCommunity: posts,
      Clients: db.Clients.find(authors, OF_CLIENTS.inGroups),
      Professionals: db.Professionals.find(authors, OF_PROFESSIONALS.inGroups),
    }
  },
})
