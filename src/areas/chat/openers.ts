import { openBeside } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    messageToAllClientsModalId: true
  }
}

export const openMessageToAll = () =>
  void openBeside('messageToAllClientsModalId', () => import('./messageToAllClientsModal.vue'))
