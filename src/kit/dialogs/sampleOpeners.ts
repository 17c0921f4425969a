import { sessionKey } from '@/core/session'
import { openDialog } from './stack'

declare module '.' {
  interface Dialogs {
    sampleNoteModal: true
    sampleLong: true
    sampleDrawer: true
    sampleDay: true
  }
}

export const noteClient = sessionKey<string>('sampleNoteClient')
export const noteText = sessionKey<string>('sampleNoteText')

/** The model of an opener: it sets or clears every key that its dialog reads. */
export const openSampleNoteModal = (client: string, text?: string) => {
  noteClient.set(client)
  noteText.set(text)
  openDialog('sampleNoteModal')
}
