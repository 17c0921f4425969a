import type { Message } from '@/both/contract/chat'
import { now } from '../../time/clock'
import { db } from '../../store/store'
import type { Content } from '../messaging'
import { messagesBetween, obtainConversation, setRead } from './conversations'

interface Sending extends Content {
  _id?: string
  /** Ids of the people's own documents. */
  from: string
  to: string
  canceledSession?: boolean
}

/** What leaves at once stays in its order: lists know no other. */
function timeAfter(last = new Date(0)) {
  const [time, before] = [now().getTime(), last.getTime()]
  return new Date(before >= time && before < time + 1000 ? before + 1 : time)
}

/**
 * Writes a message from one person to another, whoever calls. Belongs into a transaction. What the sender has not read
 * stays unread, since many messages go to many, or leave by themselves.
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

/** After a message has left a conversation, or come into it from another. */
export function renewPreview(one: string, other: string) {
  const [last] = db.Messages.find(messagesBetween(one, other), { sort: { createdAt: -1 }, limit: 1 })
  db.Conversations.change(obtainConversation(one, other), conversation =>
    Object.assign(conversation, previewOf(last)),
  )
}

/** What the list of conversations tells of the last message. */
export const previewOf = (message?: Content & Pick<Message, 'from' | 'createdAt'>) => ({
  type: message?.type,
  lastMessageText: message?.type === 'text' ? message.content : undefined,
  lastMessageFrom: message?.from._id,
  lastMessageDate: message?.createdAt,
})
