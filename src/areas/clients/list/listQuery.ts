/**
 * The search, filters, sort order and length of the client list. Stored in session keys, so that the list is unchanged
 * when the user returns. `listArguments` returns the arguments of the subscription, and `findFilters` the arguments of
 * bulk actions.
 */
import type { ClientOrder } from '@/both/clientFilters'
import type { PublicationArgs } from '@/both/contract'
import type { ClientFilter, FindFilters } from '@/both/contract/clients'
import { sessionKey } from '@/core/session'
import { isRole } from '@/core/whoAmI'
import type { Sort } from '@/kit/grid/sorting'

/** The values of the selector above the client list. */
export const CLIENT_STATUS = {
  ALLACTIVE: 'allActiveClients',
  ASIGNED: 'asigned',
  PENDING: 'pending',
  APART: 'apart',
  INVITED: 'invited',
  ARCHIVED: 'archived',
} as const
export type ClientTable = (typeof CLIENT_STATUS)[keyof typeof CLIENT_STATUS]

export const PAGE_SIZE = 20
const BY_LAST_ACTIVITY = {
  orderBy: 'subscriptionData.compliance.lastCalEventCompleted',
  order: -1,
} as const

const DEFAULT_FILTER: ClientFilter = { asignated: true, tagsNames: true, ...BY_LAST_ACTIVITY }

// The arguments of the subscription `clientsAssigned`.
export const limitClients = sessionKey<number>('limitClients', { default: PAGE_SIZE })
export const searchClients = sessionKey<string>('searchClients')
export const filterTags = sessionKey<string[]>('filterTags')
export const andOrTags = sessionKey<'and' | 'or'>('andOrTags')
export const filterClients = sessionKey<ClientFilter>('filterClients', { default: DEFAULT_FILTER })

export const currentTable = sessionKey<ClientTable>('currentTable', { default: CLIENT_STATUS.ASIGNED })

/**
 * Returns the filters that are sent to the server. Clients who have neither confirmed their email address nor paid may
 * be fake accounts. The owner of the team sees these clients only in a separate table (`APART`), or after a search.
 */
const currentFilter = (): ClientFilter => {
  if (currentTable.value === CLIENT_STATUS.APART) return { ...filterClients.value, apart: true }
  return searchClients.value || isRole('collaborator')
    ? filterClients.value
    : { ...filterClients.value, apart: false }
}

export const listArguments = (): PublicationArgs<'clientsAssigned'> => [
  limitClients.value,
  searchClients.value,
  filterTags.value,
  andOrTags.value,
  currentFilter(),
]

/**
 * Returns the search and filters for a bulk action. The server uses them to find all clients that match, not only those
 * that the page has loaded.
 */
export const findFilters = (excluded: readonly string[]): FindFilters => ({
  _excludedClients: [...excluded],
  _searchClients: searchClients.value,
  _filterTags: filterTags.value && [...filterTags.value],
  _andOrTags: andOrTags.value,
  _filter: currentFilter(),
})

export const resetList = () => {
  for (const key of [currentTable, limitClients, searchClients, filterTags, andOrTags, filterClients])
    key.clear()
}

const ASIGNATED: Partial<Record<ClientTable, boolean | null>> = {
  asigned: true,
  pending: false,
  archived: null,
}

/**
 * Shows another table of clients, such as the archived clients. Resets the search, the tags and the sort order, but
 * keeps the filters by status and team member.
 */
export const changeTable = (table: ClientTable) => {
  const { asignated, ...filter } = filterClients.value
  const isAssigned = table === CLIENT_STATUS.INVITED ? asignated : ASIGNATED[table]
  currentTable.set(table)
  andOrTags.set('or')
  searchClients.set('')
  filterTags.clear()
  limitClients.set(PAGE_SIZE)
  filterClients.set({
    ...filter,
    ...(isAssigned !== undefined && { asignated: isAssigned }),
    tagsNames: true,
    ...BY_LAST_ACTIVITY,
  })
}

/** The stored field by which the list is sorted, for each column id. */
const SORT_FIELDS: Record<string, ClientOrder> = {
  nameSort: 'personalData.name',
  planSort: 'subscriptionData.plan_name',
  activeDateSort: 'createdAt',
  complianceSort: 'subscriptionData.compliance.week',
  lastActSort: 'subscriptionData.compliance.lastCalEventCompleted',
  purchaseSort: 'subscriptionData.unreadPurchases',
}

export const checkSortOrderBy = (sort: string) => filterClients.value.orderBy === SORT_FIELDS[sort]

/** Sorts by a column. If the list is already sorted by this column, reverses the direction. */
export const sortTable = (sort: string) => {
  const { orderBy: before, order = -1, ...filter } = filterClients.value
  const orderBy = SORT_FIELDS[sort]
  const reversed = order === 1 ? -1 : 1
  filterClients.set({ ...filter, ...(orderBy && { orderBy }), order: orderBy === before ? reversed : order })
}

/** Sorts by a column in the given direction. */
export const setSortOrder = ({ key, descending }: Sort) =>
  filterClients.set({ ...filterClients.value, orderBy: SORT_FIELDS[key], order: descending ? -1 : 1 })

/** Doubles the number of loaded clients, but adds at most 100, because more would briefly freeze the page. */
export const loadMoreClients = () => {
  const limit = limitClients.value
  limitClients.set(limit + Math.min(limit, 100))
}

/** Returns how many kinds of filter are used: tags, status, team member. */
export const countFilters = () => {
  const { status, professional } = filterClients.value
  return [filterTags.value?.length, status?.length, professional].filter(Boolean).length
}
