import { t } from '@/i18n'

const textsUnder = (start: string) => (key: string, values?: Record<string, string | number>) =>
  t(`${start}.${key}`, values)

// The texts of the record by the last word of their keys.
export const recordText = textsUnder('clients.clientside.information')
export const productText = textsUnder('clients.clientside.information.products')
export const noteText = textsUnder('modals.clientnotes')
