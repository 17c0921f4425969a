import type { LibraryDocument } from '@/both/contract/documents'
import { t } from '@/i18n'

/** Whom a document is for, in a few words. */
export const visibilityText = ({ visibleAllClients: visibility }: LibraryDocument) => {
  if (Array.isArray(visibility)) {
    return t('library.nutrition.documents.WITHTAGS', { tags: visibility.join(', ') || '–' })
  }
  return t(visibility ? 'library.activity.workouts.ALLCLIENTS' : 'library.activity.workouts.NOTVISIBLE')
}
