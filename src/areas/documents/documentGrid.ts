import type { LibraryDocument } from '@/both/contract/documents'
import { t } from '@/i18n'
import type { Column, GridTexts } from '@/kit/grid/columns'
import { visibilityText } from './visibility'

/** The columns that all lists of documents have. */
export const documentColumns = (): Column<LibraryDocument>[] => [
  { key: 'name', title: t('library.nutrition.valcontent.NAME') },
  { key: 'description', title: t('library.nutrition.programs.DESCRIPTIONWORD'), width: '12rem' },
  {
    key: 'visibility',
    title: t('library.nutrition.documents.VISIBILITY'),
    value: visibilityText,
    width: '8rem',
  },
  { key: 'ownerName', title: t('library.nutrition.valcontent.OWNER'), width: '7rem' },
]

export const documentTexts = (): Partial<GridTexts> => ({
  search: t('library.nutrition.documents.SEARCH'),
  noResults: t('clients.table.NORESULTS'),
})
