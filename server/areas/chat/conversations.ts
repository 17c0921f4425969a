import { sideOf } from '@/both/chatSides'
import type { Conversation } from '@/both/contract/chat'
import type { Client } from '@/both/contract/clients'
import type { Professional } from '@/both/contract/core'
import { db } from '../../store/store'

/**
 * The ids of the two people in a conversation. Their names and pictures can change, so they are not stored with the
 * conversation. They are added when the conversation is published.
 */
type Pair = Pick<Conversation, 'clientId' | 'professionalId' | 'managerId' | 'collaboratorId'>

const isCollaborator = (id: string) => !!db.Professionals.findOne(id)?.subscriptionData?.teamProfessional

function pairOf(one: string, other: string): Pair {
  if (db.Clients.findOne(one)) return { clientId: one, professionalId: other }
  if (db.Clients.findOne(other)) return { clientId: other, professionalId: one }
  const [managerId, collaboratorId] = isCollaborator(one) ? [other, one] : [one, other]
  return { managerId, collaboratorId }
}

/** Returns the conversation of two people, if they have one. */
export const conversationBetween = (one: string, other: string) =>
  db.Conversations.findOne({ ...pairOf(one, other), active: true })

/** Returns the id of the conversation of two people. Creates the conversation if there is none. */
export const obtainConversation = (one: string, other: string) =>
  conversationBetween(one, other)?._id ?? db.Conversations.insert({ ...pairOf(one, other), active: true })

/** Selects the messages between two people, without deleted ones. */
export const messagesBetween = (one: string, other: string) => ({
  $or: [
    { 'from._id': one, 'to._id': other },
    { 'from._id': other, 'to._id': one },
  ],
  removed: null,
})

export const unreadMessages = (from: string, to: string) =>
  db.Messages.find({ 'from._id': from, 'to._id': to, seen: { $ne: true }, removed: null })

/** Whether the team member is the owner of the client's team, or assigned to the client. */
export const looksAfter = (memberId: string, clientId: string | undefined) => {
  const { professionalId, collaboratorId = [] } = db.Clients.findOne(clientId!)?.subscriptionData ?? {}
  return professionalId === memberId || collaboratorId.includes(memberId)
}

/**
 * Whether a person has unread conversations. Ignores conversations with clients whom a trainer no longer looks after,
 * because the trainer could not mark them as read.
 */
const hasUnread = (personId: string) =>
  db.Conversations.find({
    $or: [
      { clientId: personId, clientRead: false },
      { professionalId: personId, professionalRead: false },
      { managerId: personId, managerRead: false },
      { collaboratorId: personId, collaboratorRead: false },
    ],
  }).some(({ clientId }) => !clientId || clientId === personId || looksAfter(personId, clientId))

type Person = Client | Professional

/** Sets whether the menu entry of the chat has a mark for unread messages. */
export function setUnreadMark(personId: string, chat: boolean) {
  const table = db.Clients.findOne(personId) ? db.Clients : db.Professionals
  const person: Person | undefined = table.findOne(personId)
  if (!person || person.notifications?.chat === chat) return
  table.change(personId, (draft: Person) => (draft.notifications = { ...draft.notifications, chat }))
}

/**
 * Updates the mark for unread messages at the menu entry of the chat. Call it when a user can no longer see a
 * conversation, which may have been the only unread one.
 */
export const updateUnreadMark = (personId: string) => setUnreadMark(personId, hasUnread(personId))

/** Stores whether a person has read all messages of a conversation. */
export function setRead(conversationId: string, personId: string, isRead: boolean) {
  const conversation = db.Conversations.findOne(conversationId)!
  const flag = `${sideOf(conversation, personId)!}Read` as const
  const wasRead = conversation[flag]
  if (wasRead === isRead) return
  db.Conversations.change(conversationId, draft => (draft[flag] = isRead))
  if (!isRead) setUnreadMark(personId, true)
  else if (wasRead === false) updateUnreadMark(personId)
}
