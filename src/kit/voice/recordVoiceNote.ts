import type { SentMeta } from '@/both/contract/core'
import { shallowRef } from 'vue'
import type { VoiceNote } from '@/both/contract/calEvents'
import { openBeside } from '../dialogs'
import type { Recording } from './useRecording'

declare module '../dialogs' {
  interface Dialogs {
    voiceNotes: true
  }
}

export interface Uploading {
  /** "send" waits for a tap on the send button, "immediate" uploads as soon as the recording is finished. */
  mode?: 'send' | 'immediate'
  /** What is stored with the file beside who speaks, when and how long: `to`, `groupId` or `type`. */
  meta: SentMeta
  /** Takes the uploaded note. The dialog closes once this has succeeded, and else offers to try again. */
  handOver: (note: VoiceNote) => unknown
}
/** Takes the recording itself, to send it by its own ways. */
interface Taking {
  take: (recording: Recording) => unknown
}
export type VoiceNoteRequest = Uploading | Taking

export const voiceNoteRequest = shallowRef<VoiceNoteRequest>()

/** Opens the recorder; nothing else has to stand in the page. */
export const recordVoiceNote = (request: VoiceNoteRequest) => {
  voiceNoteRequest.value = request
  void openBeside('voiceNotes', () => import('./voiceNotes.vue'))
}
