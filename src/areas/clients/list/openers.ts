import { openDialog } from '@/kit/dialogs'
import { sessionKey } from '@/core/session'

declare module '@/kit/dialogs' {
  interface Dialogs {
    addTagsMultiModal: true
    clientsAssignationModalId: true
    filterModal: true
  }
}

/** From where tags are given: the dialog acts on nothing else. */
export const originForTags = sessionKey<'active' | 'assignation'>('originForTags')

export const openAddTagsMulti = () => {
  originForTags.set('active')
  openDialog('addTagsMultiModal')
}
