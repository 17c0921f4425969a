import { computed } from 'vue'
import type { Sort } from '@/kit/grid/sorting'
import { t } from '@/i18n'
import { teamActive } from '../people'
import { checkSortOrderBy, filterClients, setSortOrder } from './listQuery'

/** The columns of the client list. Columns with an id can be sorted. */
export const columns = computed(() => [
  { id: 'nameSort', text: t('clients.table.NAME') },
  { id: 'planSort', text: t('clients.table.PLAN') },
  { text: t('clients.table.STATUS') },
  ...(teamActive() ? [{ text: t('clients.table.TEAM') }] : []),
  { id: 'activeDateSort', text: t('clients.table.CREATED') },
  { id: 'lastActSort', text: t('clients.table.LASTACTIVITY') },
])
export const sortableColumns = computed(() =>
  columns.value.flatMap(({ id, text }) => (id ? [{ key: id, title: text }] : [])),
)
export const order = computed<Sort | undefined>({
  get() {
    const key = sortableColumns.value.find(({ key }) => checkSortOrderBy(key))?.key
    return key ? { key, descending: filterClients.value.order !== 1 } : undefined
  },
  set: chosen => chosen && setSortOrder(chosen),
})
