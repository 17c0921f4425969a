import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    clientNotesModal: true
    editClientProfileModal: true
    sendAppClientModal: true
  }
}

/** The open tab of the client's record. Not set for the profile. */
export const clientInformationSection = sessionKey<'plansProducts' | 'pays'>('clientInformationSection')

/** Opens the notes about the client whose id is in the address of the page. */
export const openClientNotes = () => openDialog('clientNotesModal')
