import type { GridTexts } from '@/kit/grid/columns'
import { t, type TextKey } from '@/i18n'

export const gridTexts = (noResults: TextKey): Partial<GridTexts> => ({
  search: t('clients.table.SEARCHCLIENT'),
  noResults: t(noResults),
  all: t('clients.table.ALL'),
})
