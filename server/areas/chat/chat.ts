import { mayWriteTo } from '@/both/chatLimits'
import { readsChatWith, sideOf } from '@/both/chatSides'
import type { Message } from '@/both/contract/chat'
import type { Client } from '@/both/contract/clients'
import type { Caller } from '../../rights/caller'
import { defineMethods } from '../../connection/methods'
import { definePublications } from '../../connection/publications'
import { selectFields, OF_PROFESSIONALS } from '../../rights/readable'
import { refuse } from '../../rights/refuse'
import {
  managedClient,
  professionalSide,
  signedIn,
  teamMember,
  teamOf,
  visibleClients,
} from '../../rights/rights'
import { db } from '../../store/store'
import { hasPassword } from '../accounts'
import { contentOf } from '../messaging'
import { selectAudience } from '../sharing'
import { conversationBetween, messagesBetween, setRead, unreadMessages } from './conversations'
import { countMessage } from './quota'
import { updatePreview, sendMessage } from './sendMessage'
import { sendingToMany } from './sendToMany'
import { clientPartners, conversationWith, ownConversations, teamConversations } from './shownConversations'

/**
 * Returns the id that stands for the caller in chats. This is the id of the caller's client or professional document,
 * not of the account.
 */
const ownChatId = (caller: Caller) => {
  signedIn(caller)
  const own = caller.role === 'client' ? caller.client : caller.professional
  return own?._id ?? refuse('notAllowed')
}

/**
 * Whether the client has signed up. Clients to whom a trainer has offered a plan have no open invitation, but may still
 * have to choose a password.
 */
const hasSignedUp = ({ userId, subscriptionData }: Client) =>
  !subscriptionData.pendingInvitation && (!userId || hasPassword(userId))

export const methods = defineMethods({
  addMessage(caller, { _content, _to, _lastShown, _calEventCompleted }) {
    if (_calEventCompleted) return
    if (caller.role === 'client') permitClient(caller, _to)
    else permitMember(caller, _to)
    // The page already shows the message with this id, and replaces it when the stored message arrives.
    const _id = caller.newId()
    sendMessage({ _id, from: ownChatId(caller), to: _to, ...contentOf(caller, _content) })
    markAsRead(caller, _to, _lastShown)
  },
  async addMessageToMultipleClients(caller, { _content, allClients, _byName }) {
    const sending = { from: ownChatId(caller), sendingId: caller.callId, ...contentOf(caller, _content) }
    const isPartner = mayChatWith(caller)
    const isPossible = (client: Client) => !client.personalData.demo && isPartner(client)
    const clients = selectAudience(caller, { clients: allClients }, isPossible, _byName ? allClients : [])
    await sendingToMany.run(
      caller.callId,
      sending,
      clients.map(({ _id }) => _id),
    )
    return () => clients.filter(hasSignedUp).length
  },
  removeMessage(caller, messageId) {
    const own = ownChatId(caller)
    const message = db.Messages.findOne({ _id: messageId, 'from._id': own, removed: null })
    if (!message) return refuse('notFound')
    if (message.seen) refuse('messageSeen')
    db.Messages.change(messageId, draft => (draft.removed = true))
    updateAfterRemoval(own, message.to._id)
  },
  readMessage: (caller, partnerId) => markAsRead(caller, partnerId),
  markUnreadMessage(caller, _own, partnerId) {
    const conversation = openConversation(caller, partnerId)
    if (conversation) setRead(conversation._id, ownChatId(caller), false)
  },
})

/**
 * Marks the partner's messages as read, up to `lastShown`, the last message that the user has seen. Newer messages may
 * have arrived while the user's device was offline. `lastShown` is undefined for all messages, and null if no message
 * was visible.
 */
function markAsRead(caller: Caller, partnerId: string, lastShown?: string | null) {
  const own = ownChatId(caller)
  const conversation = openConversation(caller, partnerId)
  if (!conversation) return
  const last = lastShown
    ? db.Messages.findOne({ _id: lastShown, 'from._id': partnerId, 'to._id': own })
    : undefined
  const isShown = ({ createdAt }: Message) =>
    lastShown === undefined || (!!last && createdAt <= last.createdAt)
  const waiting = unreadMessages(partnerId, own)
  const shown = waiting.filter(isShown)
  for (const { _id } of shown) db.Messages.change(_id, message => (message.seen = true))
  if (shown.length === waiting.length) setRead(conversation._id, own, true)
}

/** Whether the caller is a team member who can no longer see this client, and so may not read the conversation. */
const hasLostAccess = (caller: Caller, clientId: string) =>
  caller.role !== 'client' &&
  !!db.Clients.findOne(clientId, ID_ALONE) &&
  !db.Clients.findOne({ ...visibleClients(caller), _id: clientId }, ID_ALONE)
const ID_ALONE = { fields: { _id: 1 } } as const

/**
 * Whether the caller may read the message. All users may read their own conversations. The owner of a team may also
 * read the conversations between clients and collaborators.
 */
export function mayRead(caller: Caller, { from, to }: Message) {
  const own = (caller.role === 'client' ? caller.client : caller.professional)?._id
  const [partner, ...others] = [from._id, to._id].filter(id => id !== own)
  if (!own || !partner) return false
  if (!others.length) return !hasLostAccess(caller, partner)
  const isTheirs = { $and: [visibleClients(caller), { _id: { $in: [partner, ...others] } }] }
  return caller.role === 'professional' && db.Clients.count(isTheirs) > 0
}

const openConversation = (caller: Caller, partnerId: string) =>
  hasLostAccess(caller, partnerId) ? undefined : conversationBetween(ownChatId(caller), partnerId)

function permitClient(caller: Caller, memberId: string) {
  const client = caller.client!
  const owner = db.Professionals.findOne(client.subscriptionData.professionalId)!
  teamMember(owner._id, memberId)
  if (!mayWriteTo(client, owner, memberId)) refuse('notAllowed')
  countMessage(client)
}

/**
 * Throws if a team member may not write to this person. Owners can write to their collaborators, and collaborators to
 * the owner. Both can write to clients whom they may see.
 */
function permitMember(caller: Caller, partnerId: string) {
  const team = teamOf(caller)
  const isColleague = caller.role === 'professional' ? partnerId !== team : partnerId === team
  if (isColleague && db.Professionals.findOne(partnerId)) teamMember(team, partnerId)
  else permitChat(caller, managedClient(caller, partnerId))
}

function mayChatWith(caller: Caller) {
  const [owner, own] = [db.Professionals.findOne(teamOf(caller)), professionalSide(caller)._id]
  return (client: Client) => mayWriteTo(client, owner, own)
}

function permitChat(caller: Caller, client: Client) {
  if (!mayChatWith(caller)(client)) refuse('notAllowed')
}

/**
 * Updates the conversation after a message was deleted. The list must not show the message any more, or count it as
 * unread.
 */
function updateAfterRemoval(own: string, partnerId: string) {
  const conversation = conversationBetween(own, partnerId)
  if (!conversation) return
  updatePreview(own, partnerId)
  const isWaiting = conversation[`${sideOf(conversation, partnerId)!}Read`] === false
  if (isWaiting && !unreadMessages(own, partnerId).length) setRead(conversation._id, partnerId, true)
}

export const publications = definePublications({
  allConversationsClients: (caller, scope, page) =>
    caller.role === 'client'
      ? { Conversations: ownConversations(caller) }
      : clientPartners(caller, scope, page),
  conversationWith,
  conversationWithClient(caller, clientId) {
    // Returns nothing if there is no such client. This is no error: the client may be created, or assigned to the
    // caller, later.
    const [client] = clientId
      ? db.Clients.find({ ...visibleClients(caller), _id: clientId }, selectFields(['_id']))
      : []
    if (!client) return {}
    const conversations = db.Conversations.find({ clientId })
    const isOwn = caller.role === 'client'
    return {
      Conversations: conversations.filter(
        ({ professionalId }) => isOwn || readsChatWith(caller, professionalId),
      ),
    }
  },
  allConversationsTeam: caller => ({ Conversations: teamConversations(caller) }),
  singleCollaboratorForClient({ client }) {
    const { collaboratorId = [], professionalId } = client?.subscriptionData ?? {}
    const ids = collaboratorId.filter(id => id !== professionalId)
    const ofTeam = { _id: { $in: ids }, 'subscriptionData.teamProfessional': professionalId }
    return { Professionals: db.Professionals.find(ofTeam, OF_PROFESSIONALS.forClients) }
  },
  messagesWithPartner(caller, partnerId, limit) {
    if (hasLostAccess(caller, partnerId)) return {}
    const newest = { sort: { createdAt: -1 }, limit } as const
    return { Messages: db.Messages.find(messagesBetween(ownChatId(caller), partnerId), newest) }
  },
})
