import { textsAfter } from '@/i18n'

// The texts of the record by the last word of their keys.
export const recordText = textsAfter('clients.clientside.information')
export const productText = textsAfter('clients.clientside.information.products')
export const noteText = textsAfter('modals.clientnotes')
