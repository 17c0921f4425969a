import type { SentMeta } from '@/both/contract/core'
import type { MessageContent } from '@/both/contract/chat'
import { fileToSend, type FileToSend } from '@/core/outbox'
import type { SessionKey } from '@/core/session'
import { recordVoiceNote } from '@/kit/voice'

/**
 * How a `Composer` sends messages. The Enter key sends the text. Exception: on phones, the Enter key starts a new line
 * if there is no `sendPhoto`.
 */
export interface Writing {
  /** The unsent text. Kept on this device. */
  readonly draft: SessionKey<string>
  readonly sendText: (text: string) => void
  readonly sendPhoto?: (photo: File) => void
  readonly sendVoiceNote?: () => void
}

type Photo = Extract<MessageContent, { type: 'photo' }>
type VoiceNote = Extract<MessageContent, { type: 'audio' }>

/** Prepares a photo for the outbox. Returns the content of the message, and the file to upload. */
export const photoToSend = (photo: File, meta: SentMeta): [Photo, FileToSend] => {
  const file = fileToSend('Images', photo, meta)
  const [extension = ''] = /\.\w+$/.exec(photo.name) ?? []
  return [{ type: 'photo', id: file.id + extension.toLowerCase() }, file]
}

/** Opens the dialog that records a voice note. Calls `take` with the note and its file. */
export const recordToSend = (meta: SentMeta, take: (note: VoiceNote, file: FileToSend) => void) =>
  recordVoiceNote({
    take({ file: sound, duration }) {
      const file = fileToSend('VoiceNotes', sound, { ...meta, duration }, `audio-${Date.now()}.wav`)
      take({ type: 'audio', id: file.id, duration }, file)
    },
  })

/** Adds the text of a canceled message to the draft. */
export const addToDraft = (draft: SessionKey<string>, text: string) =>
  draft.set([draft.value, text].filter(Boolean).join('\n'))
