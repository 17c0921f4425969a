import type { MessageContent } from '@/both/contract/chat'
import { Clients } from '@/collections'
import { callQuietly } from '@/core/connection'
import { fileToSend, send, waitingAt, type FileToSend } from '@/core/outbox'
import { sessionKeys } from '@/core/session'
import { business, isRole, professional } from '@/core/whoAmI'
import { recordVoiceNote } from '@/kit/voice'
import { ownChatId } from './conversations'

/** Whom a message is for is settled when it is written, whatever is on show when it leaves. */
export interface Addressee {
  id: string
  conversationId?: string
}

/** What is being written to whom; it waits on this device for its writer to come back. */
export const drafts = sessionKeys<string>('chat-draft-', { keep: 'account' })

const placeOf = (partnerId: string) => `chat ${partnerId}`
/** On its way: shown in the thread until the message itself is there. */
export const messagesOnTheWay = (partnerId: string) => waitingAt(placeOf(partnerId))

const sendMessage = (_to: string, _content: MessageContent, files?: FileToSend[]) => {
  const isWithClient = isRole('client') || !!Clients.findOne(_to)
  const message = { _content, _to, _target: isWithClient ? 'clients' : 'team' } as const
  send({ place: placeOf(_to), call: { name: 'addMessage', args: [message] }, files })
}

export const sendText = (to: string, written: string) => {
  const text = written.replace(/\r?\n$/, '')
  if (!text.trim()) return
  sendMessage(to, text)
  drafts(to).clear()
}

/** Gives the writer back what was not sent. */
export const putBack = (to: string, text: string) =>
  drafts(to).set([drafts(to).value, text].filter(Boolean).join('\n'))

const photoMeta = ({ id, conversationId }: Addressee) => ({
  type: 'chatImage',
  professionalId: business.value?._id,
  clientId: isRole('client') ? ownChatId.value : id,
  conversation: conversationId,
})

export const sendPhoto = (to: Addressee, photo: File) => {
  const file = fileToSend('Images', photo, photoMeta(to))
  const [extension = ''] = /\.\w+$/.exec(photo.name) ?? []
  sendMessage(to.id, { type: 'photo', id: file.id + extension.toLowerCase() }, [file])
}

export const sendVoiceNote = (to: string) =>
  recordVoiceNote({
    take({ file: sound, duration }) {
      const meta = { from: professional.value?._id, duration, to }
      const file = fileToSend('VoiceNotes', sound, meta, `audio-${Date.now()}.wav`)
      sendMessage(to, { type: 'audio', id: file.id, duration }, [file])
    },
  })

/** Both sides learn that all is read. */
export const readMessages = (partnerId: string, conversationId?: string) =>
  void callQuietly('readMessage', partnerId, ownChatId.value!, conversationId).catch(console.error)
