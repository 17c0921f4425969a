import type { CalEvent, NewCalEvent } from '@/both/contract/calEvents'
import type { Client } from '@/both/contract/clients'
import type { CommunityGroup } from '@/both/contract/community'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { exercisesOf } from '../exercises'

/** A rule over the tags says who belongs to a group; it names them by their ids, or by their names. */
function isMember({ tags: own = [], subscriptionData }: Client, { owner, tags, tagsLogic }: CommunityGroup) {
  if (subscriptionData.professionalId !== owner) return false
  if (tags === 'all') return true
  const known = db.Tags.find({ _id: { $in: tags } }, { fields: { name: 1 } })
  const names = tags.map(tag => known.find(({ _id }) => _id === tag)?.name ?? tag)
  const has = (name: string) => own.includes(name)
  return names.length > 0 && (tagsLogic === 'and' ? names.every(has) : names.some(has))
}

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

export const methods = defineMethods({
  communityGroupsByClient: ({ client }) =>
    client ? groupsOfTeam(client).filter(group => isMember(client, group)) : [],
})

const groupsOfTeam = ({ subscriptionData }: Client) =>
  db.CommunityGroups.find({ owner: subscriptionData.professionalId })

export const publications = definePublications({
  calEventsCommunityById(caller, postId) {
    const found = caller.client && postFor(caller.client, postId)
    if (!found) return {}
    const { post, group } = found
    return {
      CalEventsCommunity: [post],
      CommunityGroups: [group],
      ...exercisesOf(caller, post.workout?.exercises),
    }
  },
})
