import { sessionKey } from '@/core/session'
import { openBeside } from '../dialogs'

declare module '../dialogs' {
  interface Dialogs {
    imageModalId: true
  }
}

/** The picture on show, by its file's id. */
export const chatImageModalSrc = sessionKey<string>('chatImageModalSrc')

/** Shows a stored picture as large as the window allows; nothing else has to stand in the page. */
export const openPhoto = (imageId: string) => {
  chatImageModalSrc.set(imageId)
  void openBeside('imageModalId', () => import('./imageModal.vue'))
}
