import type { Client } from '@/both/contract/clients'
import type { LibraryDocument } from '@/both/contract/documents'
import { t } from '@/i18n'

/** Returns a short text that says who can see the document. */
export const visibilityText = ({ visibleAllClients: visibility }: LibraryDocument) => {
  if (Array.isArray(visibility)) {
    return t('library.nutrition.documents.WITHTAGS', { tags: visibility.join(', ') || '–' })
  }
  return t(visibility ? 'library.activity.workouts.ALLCLIENTS' : 'library.activity.workouts.NOTVISIBLE')
}

/**
 * Returns whether the document is for all clients, or for one of this client's tags. Other documents are given to
 * clients individually.
 */
export const isInAudience = ({ visibleAllClients: visibility }: LibraryDocument, { tags = [] }: Client) =>
  Array.isArray(visibility) ? visibility.some(tag => tags.includes(tag)) : visibility
