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
  /**
   * Data to store with the file: `to`, `groupId` or `type`. The speaker, the time and the length are added
   * automatically.
   */
  meta: SentMeta
  /** Called with the uploaded note. If this function fails, the dialog stays open, and the user can try again. */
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
