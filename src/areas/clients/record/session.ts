import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    clientNotesModal: true
    editClientProfileModal: true
    sendAppClientModal: true
  }
}

/** The part of the record on show; none stands for the profile. */
export const clientInformationSection = sessionKey<'plansProducts' | 'pays'>('clientInformationSection')

/** The notes on the client of the address. */
export const openClientNotes = () => openDialog('clientNotesModal')
