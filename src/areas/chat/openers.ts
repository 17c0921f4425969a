import { openStandaloneDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    messageToAllClientsModalId: true
  }
}

export const openMessageToAll = () =>
  void openStandaloneDialog('messageToAllClientsModalId', () => import('./messageToAllClientsModal.vue'))
