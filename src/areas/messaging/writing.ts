import type { SentMeta } from '@/both/contract/core'
import type { MessageContent } from '@/both/contract/chat'
import { fileToSend, type FileToSend } from '@/core/outbox'
import type { SessionKey } from '@/core/session'
import { recordVoiceNote } from '@/kit/voice'

/** Where a composer writes to. On phones, where only texts are taken, Enter begins a new line; else it sends. */
export interface Writing {
  /** What is being written there; it waits on this device for its writer to come back. */
  readonly draft: SessionKey<string>
  readonly sendText: (text: string) => void
  readonly sendPhoto?: (photo: File) => void
  readonly sendVoiceNote?: () => void
}

type Photo = Extract<MessageContent, { type: 'photo' }>
type VoiceNote = Extract<MessageContent, { type: 'audio' }>

export const photoToSend = (photo: File, meta: SentMeta): [Photo, FileToSend] => {
  const file = fileToSend('Images', photo, meta)
  const [extension = ''] = /\.\w+$/.exec(photo.name) ?? []
  return [{ type: 'photo', id: file.id + extension.toLowerCase() }, file]
}

/** Opens the recorder, and hands over what is to be sent. */
export const recordToSend = (meta: SentMeta, take: (note: VoiceNote, file: FileToSend) => void) =>
  recordVoiceNote({
    take({ file: sound, duration }) {
      const file = fileToSend('VoiceNotes', sound, { ...meta, duration }, `audio-${Date.now()}.wav`)
      take({ type: 'audio', id: file.id, duration }, file)
    },
  })

/** Gives the writer back what was not sent. */
export const putBack = (draft: SessionKey<string>, text: string) =>
  draft.set([draft.value, text].filter(Boolean).join('\n'))
