import { sessionKey } from '@/core/session'
import { openStandaloneDialog } from '../dialogs'

declare module '../dialogs' {
  interface Dialogs {
    imageModalId: true
  }
}

/** The file id of the picture in the dialog. */
export const chatImageModalSrc = sessionKey<string>('chatImageModalSrc')

/** Shows a stored picture as large as the window allows. */
export const openPhoto = (imageId: string) => {
  chatImageModalSrc.set(imageId)
  void openStandaloneDialog('imageModalId', () => import('./imageModal.vue'))
}
