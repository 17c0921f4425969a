import type { FileCollectionName } from '@/both/collectionNames'
import type { Message, MessageContent } from '@/both/contract/chat'
import type { Caller } from '../../rights/caller'
import { refuse } from '../../rights/refuse'
import { db } from '../../store/store'

export type Content = Pick<Message, 'type' | 'content' | 'duration'>

/** Returns a file that the caller has uploaded, or throws. Users may not send the files of others. */
export const ownFile = (caller: Caller, collection: FileCollectionName, id: string) =>
  db[collection].findOne({ _id: id, userId: caller.userId }) ?? refuse('notFound')

/** Returns the content of a message as it is stored. */
export function contentOf(caller: Caller, sent: MessageContent): Content {
  if (typeof sent === 'string') return { type: 'text', content: sent }
  if (sent.type === 'audio') {
    const { _id } = ownFile(caller, 'VoiceNotes', sent.id)
    return { type: 'audio', content: _id, duration: sent.duration }
  }
  const { _id, extension } = ownFile(caller, 'Images', sent.id.split('.')[0]!)
  return { type: 'photo', content: `${_id}.${extension}` }
}
