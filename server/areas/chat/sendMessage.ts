import type { FileCollectionName } from '@/both/collectionNames'
import type { Message, MessageContent } from '@/both/contract/chat'
import { now } from '../../clock'
import type { Caller } from '../../connection/caller'
import { refuse } from '../../connection/refuse'
import { db } from '../../store/store'
import { obtainConversation, setRead } from './conversations'

export type Content = Pick<Message, 'type' | 'content' | 'duration'>
interface Sending extends Content {
  _id?: string
  /** Ids of the people's own documents. */
  from: string
  to: string
  canceledSession?: boolean
}

/**
 * Writes a message from one person to another, whoever calls. Belongs into a transaction. What the sender has not read
 * stays unread, since many messages go to many, or leave by themselves.
 */
export function sendMessage({ _id, from, to, ...message }: Sending) {
  const createdAt = now()
  db.Messages.insert({ _id, from: { _id: from }, to: { _id: to }, createdAt, seen: false, ...message })
  const conversationId = obtainConversation(from, to)
  db.Conversations.change(conversationId, conversation =>
    Object.assign(conversation, previewOf({ ...message, createdAt })),
  )
  setRead(conversationId, to, false)
}

/** What the list of conversations tells of the last message. */
export const previewOf = (message?: Content & { createdAt: Date }) => ({
  type: message?.type,
  lastMessageText: message?.type === 'text' ? message.content : undefined,
  lastMessageDate: message?.createdAt,
})

/** What the caller has uploaded: nobody passes on the files of others. */
export const ownFile = (caller: Caller, collection: FileCollectionName, id: string) =>
  db[collection].findOne({ _id: id, userId: caller.userId }) ??
  refuse('notFound', 'Este archivo ya no existe.')

/** The content as it is stored. */
export function contentOf(caller: Caller, sent: MessageContent): Content {
  if (typeof sent === 'string') return { type: 'text', content: sent }
  if (sent.type === 'audio') {
    const { _id } = ownFile(caller, 'VoiceNotes', sent.id)
    return { type: 'audio', content: _id, duration: sent.duration }
  }
  const { _id, extension } = ownFile(caller, 'Images', sent.id.split('.')[0]!)
  return { type: 'photo', content: `${_id}.${extension}` }
}
