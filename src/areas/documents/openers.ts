import { shallowRef } from 'vue'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newDocumentModal: true
  }
}

/** The id of what was handed in. */
export const documentId = shallowRef<string>()

export const openDocumentToValidate = (id: string) => {
  documentId.value = id
  openDialog('newDocumentModal', { staticBackdrop: true })
}
