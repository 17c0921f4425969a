import type { Message } from '@/both/contract/chat'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import type { Content } from '../messaging'
import { messagesBetween, obtainConversation, setRead } from './conversations'

interface Sending extends Content {
  _id?: string
  /** `from` and `to` are ids of clients or professionals, not of their accounts. */
  from: string
  to: string
  canceledSession?: boolean
}

/**
 * Returns the time for a new message. Two messages of a conversation must not have the same time, because lists are
 * sorted by time alone.
 */
function timeAfter(last = new Date(0)) {
  const [time, before] = [now().getTime(), last.getTime()]
  return new Date(before >= time && before < time + 1000 ? before + 1 : time)
}

/**
 * Sends a message from one person to another. Does not check whether the caller may do this. Call it inside a
 * transaction.
 *
 * Does not mark the other person's messages as read. Some messages are sent automatically or to many people, and the
 * sender has not opened the conversation.
 */
export function sendMessage({ _id, from, to, ...message }: Sending) {
  const conversationId = obtainConversation(from, to)
  const createdAt = timeAfter(db.Conversations.findOne(conversationId)!.lastMessageDate)
  db.Messages.insert({ _id, from: { _id: from }, to: { _id: to }, createdAt, seen: false, ...message })
  db.Conversations.change(conversationId, conversation =>
    Object.assign(conversation, previewOf({ ...message, from: { _id: from }, createdAt })),
  )
  setRead(conversationId, to, false)
}

/**
 * Updates the last message that the list of conversations shows. Call it after a message was deleted, or moved to
 * another conversation.
 */
export function updatePreview(one: string, other: string) {
  const [last] = db.Messages.find(messagesBetween(one, other), { sort: { createdAt: -1 }, limit: 1 })
  db.Conversations.change(obtainConversation(one, other), conversation =>
    Object.assign(conversation, previewOf(last)),
  )
}

/** Returns the fields with which the list of conversations shows the last message. */
export const previewOf = (message?: Content & Pick<Message, 'from' | 'createdAt'>) => ({
  type: message?.type,
  lastMessageText: message?.type === 'text' ? message.content : undefined,
  lastMessageFrom: message?.from._id,
  lastMessageDate: message?.createdAt,
})
