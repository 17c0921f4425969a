import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    addTagsMultiModal: true
    clientsAssignationModalId: true
    filterModal: true
  }
}

/** Where the dialog was opened from. It saves no tags unless this is set. */
export const originForTags = sessionKey<'active' | 'assignation'>('originForTags')

export const openAddTagsMulti = () => {
  originForTags.set('active')
  openDialog('addTagsMultiModal')
}
