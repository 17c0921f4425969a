import { shallowRef } from 'vue'
import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newDocumentModal: true
  }
}

/** The id of the document in the dialog for documents that wait for approval. */
export const documentId = shallowRef<string>()

export const openDocumentToApprove = (id: string) => {
  documentId.value = id
  openDialog('newDocumentModal', { staticBackdrop: true })
}
