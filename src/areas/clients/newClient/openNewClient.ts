import { openDialog } from '@/kit/dialogs'

declare module '@/kit/dialogs' {
  interface Dialogs {
    newClientModalId: true
  }
}

export const openNewClient = () => openDialog('newClientModalId')
