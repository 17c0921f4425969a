import { shallowRef } from 'vue'
import type { SessionType } from '@/both/contract/sessionTypes'
import { openStandaloneDialog, openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newSessionTypeModal: true
    replaceSessionTypeModal: true
  }
}

/** Called with a new type after the user has created it. */
export const onTypeCreated = shallowRef<(type: SessionType) => void>()

export const openNewSessionType = (created?: (type: SessionType) => void) => {
  onTypeCreated.value = created
  void openStandaloneDialog('newSessionTypeModal', () => import('./newSessionTypeModal.vue'))
}

/** The session type that the open dialog replaces by another type. */
export const sessionTypeForReplace = shallowRef<SessionType>()

export const openReplaceSessionType = (type: SessionType) => {
  sessionTypeForReplace.value = type
  openDialog('replaceSessionTypeModal')
}
