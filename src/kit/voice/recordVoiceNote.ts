import type { SentMeta } from '@/both/contract/core'
import { shallowRef } from 'vue'
import type { VoiceNote } from '@/both/contract/calEvents'
import { openStandaloneDialog } from '../dialogs'
import type { Recording } from './useRecording'

declare module '../dialogs' {
  interface Dialogs {
    voiceNotes: true
  }
}

export interface UploadRequest {
  /**
   * With "send", the user presses a button to upload the recording. With "immediate", it is uploaded as soon as it is
   * finished.
   */
  mode?: 'send' | 'immediate'
  /** Stored with the file, in addition to the speaker, the time and the length: `to`, `groupId` or `type`. */
  meta: SentMeta
  /** Called with the uploaded note. The dialog closes when this has succeeded. If it fails, the user can try again. */
  handOver: (note: VoiceNote) => unknown
}
/** For callers that upload the recording themselves. */
interface RecordingRequest {
  take: (recording: Recording) => unknown
}
export type VoiceNoteRequest = UploadRequest | RecordingRequest

export const voiceNoteRequest = shallowRef<VoiceNoteRequest>()

/** Opens the dialog that records a voice note. */
export const recordVoiceNote = (request: VoiceNoteRequest) => {
  voiceNoteRequest.value = request
  void openStandaloneDialog('voiceNotes', () => import('./voiceNotes.vue'))
}
