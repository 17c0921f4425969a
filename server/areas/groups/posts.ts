import type { CalEvent, NewCalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { exercisesOf } from '../exercises'
import { FOR_MEMBERS, isMember } from './members'

function postFor(client: Client, postId: string) {
  const post = db.CalEventsCommunity.findOne(postId)
  const group = post && db.CommunityGroups.findOne(post.groupId)
  return group && isMember(client, group) ? { post, group } : undefined
}

/** Whether somebody has shown a result to a group that the client belongs to as well. */
export function isSharedWith(client: Client, event: CalEvent) {
  const group = event.shareWithGroup && db.CommunityGroups.findOne(event.calEventCommunityGroup ?? '')
  return !!group && isMember(client, group)
}

/** Puts what was posted in a group onto the calendar of a member, once: whoever takes it again gets the same event. */
export function takeOverPost(
  caller: Caller,
  client: Client,
  postId: string,
  { type, day, date }: Pick<NewCalEvent, 'type' | 'day' | 'date'>,
) {
  const { post, group } = postFor(client, postId) ?? refuse('notFound', 'Esta publicación ya no existe.')
  if (post.type !== type) return refuse('notAllowed', 'No tienes permiso para hacer esto.')
  const link = { clientId: client._id, calEventCommunityOrigin: post._id }
  const taken = db.CalEvents.findOne({ ...link, removed: { $ne: true } })
  if (taken) return taken._id
  return db.CalEvents.insert({
    _id: caller.newId(),
    ...link,
    professionalId: client.subscriptionData.professionalId,
    type,
    title: (post.workout?.name ?? post.cardio?.title)!,
    ...(post.workout && { workout: post.workout }),
    ...(post.cardio && { activity: post.cardio.activity, cardioText: post.cardio.cardioText }),
    day,
    date,
    completed: false,
    removed: false,
    calEventCommunityGroup: group._id,
    communityOriginName: group.name,
    clientPublications: !!post.clientPublications,
    createdAt: now(),
    updatedAt: now(),
  })
}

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
