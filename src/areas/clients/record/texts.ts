import { textsAfter } from '@/i18n'

// These functions return a text by the last part of its key, such as `recordText('PHONE')`.
export const recordText = textsAfter('clients.clientside.information')
export const productText = textsAfter('clients.clientside.information.products')
export const noteText = textsAfter('modals.clientnotes')
