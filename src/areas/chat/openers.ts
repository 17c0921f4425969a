import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    messageToAllClientsModalId: true
  }
}

export const openMessageToAll = () => openDialog('messageToAllClientsModalId')
