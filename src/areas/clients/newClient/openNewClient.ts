import { openDialog } from '@/kit/dialogs'

export const openNewClient = () => openDialog('newClientModalId')
