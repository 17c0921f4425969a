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

/**
 * An example for functions that open a dialog: set or clear every `sessionKey` that the dialog reads, then open the
 * dialog.
 */
export const openSampleNoteModal = (client: string, text?: string) => {
  noteClient.set(client)
  noteText.set(text)
  openDialog('sampleNoteModal')
}
