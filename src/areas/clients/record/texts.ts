import { textsAfter } from '@/i18n'

// Each returns a text of the client's record by the last part of its key.
export const recordText = textsAfter('clients.clientside.information')
export const productText = textsAfter('clients.clientside.information.products')
export const noteText = textsAfter('modals.clientnotes')
