import { openDialog } from '@/core/kit/dialogs'

export const openNewClient = () => openDialog('newClientModalId')
