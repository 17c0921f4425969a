import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    addTagsMultiModal: true
    clientsAssignationModalId: true
    filterModal: true
  }
}

/** Where `addTagsMultiModal` was opened from. The dialog saves no tags if this key is not set. */
export const originForTags = sessionKey<'active' | 'assignation'>('originForTags')

export const openAddTagsMulti = () => {
  originForTags.set('active')
  openDialog('addTagsMultiModal')
}
