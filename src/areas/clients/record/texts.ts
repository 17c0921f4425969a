import { textsAfter } from '@/i18n'

// These functions return the text for the last part of a text key, such as `recordText('PHONE')`.
export const recordText = textsAfter('clients.clientside.information')
export const productText = textsAfter('clients.clientside.information.products')
export const noteText = textsAfter('modals.clientnotes')
