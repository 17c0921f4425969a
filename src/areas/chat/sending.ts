/** Sends chat messages through the outbox (`core/outbox`), which keeps them on the device while offline. */
import type { SentMeta } from '@/both/contract/core'
import { photoToSend, recordToSend, type Writing } from '@/areas/messaging'
import type { MessageContent } from '@/both/contract/chat'
import { Clients, Messages } from '@/collections'
import { callQuietly } from '@/core/connection'
import { send, waitingAt, type FileToSend } from '@/core/outbox'
import { sessionKeys } from '@/core/session'
import { business, isRole, professional } from '@/core/whoAmI'
import { ownChatId } from './conversations'

/**
 * The recipient of a message. Stored with the message, because the user may open another conversation before the
 * message is sent.
 */
export interface Addressee {
  id: string
  name: string
  conversationId?: string
}

/** The unsent text for each partner. Kept on this device for the account. */
export const drafts = sessionKeys<string>('chat-draft-', { keep: 'account', everywhere: true, isWork: true })

const placeOf = (partnerId: string) => `chat ${partnerId}`
/** Returns the messages that are still being sent. The conversation shows them until the server has received them. */
export const unsentMessages = (partnerId: string) => waitingAt(placeOf(partnerId))

/**
 * Returns the id of the partner's newest loaded message. Sending an answer marks messages as read up to this message.
 */
const lastShown = (partnerId: string) => {
  const isToMe = { 'from._id': partnerId, 'to._id': ownChatId.value }
  return Messages.findOne(isToMe, { sort: { createdAt: -1 } })?._id ?? null
}

const sendMessage = ({ id: _to, name }: Addressee, _content: MessageContent, files?: FileToSend[]) => {
  const isWithClient = isRole('client') || !!Clients.findOne(_to)
  const _target = isWithClient ? 'clients' : 'team'
  const message = { _content, _to, _target, _lastShown: lastShown(_to) } as const
  send({ place: placeOf(_to), to: name, call: { name: 'addMessage', args: [message] }, files })
}

const photoMeta = ({ id, conversationId }: Addressee): SentMeta => ({
  type: 'chatImage',
  professionalId: business.value?._id,
  clientId: isRole('client') ? ownChatId.value : id,
  conversation: conversationId,
})

export const writingTo = (to: Addressee): Writing => ({
  draft: drafts(to.id),
  sendText: text => sendMessage(to, text),
  sendPhoto(photo) {
    const [content, file] = photoToSend(photo, photoMeta(to))
    sendMessage(to, content, [file])
  },
  sendVoiceNote: isRole('client')
    ? undefined
    : () =>
        recordToSend({ from: professional.value?._id, to: to.id }, (note, file) =>
          sendMessage(to, note, [file]),
        ),
})

/** Marks the conversation as read, and tells the partner that the messages were seen. */
export const readMessages = (partnerId: string, conversationId?: string) =>
  void callQuietly('readMessage', partnerId, ownChatId.value!, conversationId).catch(console.error)
