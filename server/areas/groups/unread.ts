/**
 * Marks groups as unread. `notifications.groupUnreadMessages` of a client contains the ids of the groups with new
 * posts.
 */
import type { Client } from '@/both/contract/clients'
import { now } from '../../time/clock'
import { onDue, schedule } from '../../work/dueWork'
import { defineBulkWork } from '../../work/bulkWork'
import { db, type ChangeOf } from '../../store/store'
import { isMember, memberIds } from './members'

const marksOf = (client?: Client) => client?.notifications?.groupUnreadMessages ?? []

const setMarks = (clientId: string, groupUnreadMessages: string[]) =>
  db.Clients.change(clientId, client => {
    client.notifications = { ...client.notifications, groupUnreadMessages }
  })

export const removeMark = (clientId: string, groupId: string) => {
  const marks = marksOf(db.Clients.findOne(clientId))
  if (marks.includes(groupId))
    setMarks(
      clientId,
      marks.filter(id => id !== groupId),
    )
}

const belongsTo = (clientId: string) => (groupId: string) => {
  const group = db.CommunityGroups.findOne(groupId)
  return !!group && isMember({ _id: clientId }, group)
}

const marking = defineBulkWork('groupNews', (groupId: string) => (clientId: string) => {
  const marks = marksOf(db.Clients.findOne(clientId))
  if (!marks.includes(groupId) && belongsTo(clientId)(groupId)) setMarks(clientId, [...marks, groupId])
})

interface Post {
  _id: string
  groupId: string
  owner: string
}
/**
 * Marks the group as unread for all members except the author of the post. Call it in the transaction that adds the
 * post.
 */
export const markUnread = ({ _id, groupId, owner }: Post) =>
  schedule({ kind: 'groupPost', key: _id, at: now(), payload: { _id, groupId, owner } })
onDue<Post>('groupPost', ({ _id, groupId, owner }) => {
  const group = db.CommunityGroups.findOne(groupId)
  const others = group ? memberIds(group).filter(id => id !== owner) : []
  marking.enqueue(_id, groupId, others)
})

/** Removes the unread marks of groups that the client has left, because the client can no longer open these groups. */
const clearFormerMarks = (clientId: string) => {
  const marks = marksOf(db.Clients.findOne(clientId))
  const own = marks.filter(belongsTo(clientId))
  if (own.length < marks.length) setMarks(clientId, own)
}
const clearing = defineBulkWork('groupLeft', () => clearFormerMarks)

/**
 * Removes the unread mark of a group from clients who no longer belong to the group. Call it in the transaction that
 * changes the group's rule, or deletes the group.
 */
export const clearMarksOfFormerMembers = ({ _id, owner }: { _id: string; owner: string }) =>
  schedule({ kind: 'groupRule', key: _id, at: now(), payload: { _id, owner } })
onDue<{ _id: string; owner: string }>('groupRule', ({ _id, owner }) => {
  const isMarked = { 'subscriptionData.professionalId': owner, 'notifications.groupUnreadMessages': _id }
  const marked = db.Clients.find(isMarked, { fields: { _id: 1 } })
  clearing.enqueue(
    _id,
    _id,
    marked.map(client => client._id),
  )
})

const membershipKey = ({ tags, subscriptionData }: Client) =>
  JSON.stringify([tags, subscriptionData.archived, subscriptionData.professionalId])

/** Removes the unread marks of groups that a client has left because of a change of tags. */
export function clearUnreadMarksOfFormerGroups(changes: readonly ChangeOf<'Clients'>[]) {
  for (const { before, after } of changes) {
    if (!before || !after) continue
    if (marksOf(after).length && membershipKey(before) !== membershipKey(after)) clearFormerMarks(after._id)
  }
}
