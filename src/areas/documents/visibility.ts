import type { Client } from '@/both/contract/clients'
import type { LibraryDocument } from '@/both/contract/documents'
import { t } from '@/i18n'

/** Whom a document is for, in a few words. */
export const visibilityText = ({ visibleAllClients: visibility }: LibraryDocument) => {
  if (Array.isArray(visibility)) {
    return t('library.nutrition.documents.WITHTAGS', { tags: visibility.join(', ') || '–' })
  }
  return t(visibility ? 'library.activity.workouts.ALLCLIENTS' : 'library.activity.workouts.NOTVISIBLE')
}

/** Whether it is for this client without having been given. */
export const isFor = ({ visibleAllClients: visibility }: LibraryDocument, { tags = [] }: Client) =>
  Array.isArray(visibility) ? visibility.some(tag => tags.includes(tag)) : visibility
