import { mayWriteTo } from '@/both/chatLimits'
import type { Client } from '@/both/contract/clients'
import { membersOf } from '../../rights/rights'
import { db, type ChangeOf } from '../../store/store'
import {
  conversationBetween,
  obtainConversation,
  setRead,
  setUnreadMark,
  unreadMessages,
  updateUnreadMark,
} from './conversations'
import { updatePreview } from './sendMessage'

/**
 * Returns the ids of the team members who are responsible for a client: the assigned collaborators or, without any, the
 * owner of the team. (`looksAfter` is always true for the owner.)
 */
export const carersOf = ({ subscriptionData: { collaboratorId, professionalId } }: Client) => {
  const members = membersOf(professionalId)
  const carers = collaboratorId?.filter(id => members.includes(id)) ?? []
  return carers.length ? carers : [professionalId]
}

/**
 * Returns the id of the team member in whose name an automatic message is sent. Returns `wanted` if the client can
 * reply to that person, or else another team member.
 */
export function findSenderFor(client: Client, wanted = client.subscriptionData.professionalId) {
  const { professionalId } = client.subscriptionData
  const owner = db.Professionals.findOne(professionalId)
  const writers = [wanted, professionalId, ...carersOf(client)]
  return writers.find(id => mayWriteTo(client, owner, id)) ?? professionalId
}

/**
 * Moves the client's messages that `former` has not read into the conversation with `next`. Called when the
 * collaborator `former` no longer looks after the client.
 */
function handOver(clientId: string, former: string, next: string) {
  const waiting = unreadMessages(clientId, former)
  if (waiting.length) {
    for (const { _id } of waiting) db.Messages.change(_id, message => (message.to = { _id: next }))
    for (const memberId of [former, next]) {
      updatePreview(clientId, memberId)
      setRead(obtainConversation(clientId, memberId), memberId, memberId === former)
    }
  }
  updateUnreadMark(former)
}

/**
 * When a collaborator no longer looks after a client, moves the client's unread messages to another team member. When a
 * collaborator gets a client back, the conversation may still be unread, and the menu entry of the chat gets its mark.
 */
export function handOverUnreadMessages(changes: readonly ChangeOf<'Clients'>[]) {
  for (const { before, after } of changes) {
    if (!before || !after) continue
    const { collaboratorId: former = [] } = before.subscriptionData
    const { collaboratorId: present = [], professionalId } = after.subscriptionData
    if (former === present) continue
    const carers = carersOf(after)
    const next = carers.find(id => !former.includes(id)) ?? carers[0]!
    // The owner can see all clients, so unread messages to the owner are not moved.
    for (const id of former) if (id !== professionalId && !present.includes(id)) handOver(after._id, id, next)
    for (const id of present) {
      const isNew = !former.includes(id)
      if (isNew && conversationBetween(after._id, id)?.professionalRead === false) setUnreadMark(id, true)
    }
  }
}
