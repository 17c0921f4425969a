import type { ClientOrder } from '@/both/clientFilters'
import type { PublicationArgs } from '@/both/contract'
import type { ClientFilter, FindFilters } from '@/both/contract/clients'
import { sessionKey } from '@/core/session'
import { isRole } from '@/core/whoAmI'
import type { Sort } from '@/kit/grid/sorting'

/** The tables of the client list, by the values of its selector. */
export const CLIENT_STATUS = {
  ALLACTIVE: 'allActiveClients',
  ASIGNED: 'asigned',
  PENDING: 'pending',
  APART: 'apart',
  INVITED: 'invited',
  ARCHIVED: 'archived',
} as const
export type ClientTable = (typeof CLIENT_STATUS)[keyof typeof CLIENT_STATUS]

export const PAGE = 20
const BY_LAST_ACTIVITY = {
  orderBy: 'subscriptionData.compliance.lastCalEventCompleted',
  order: -1,
} as const

const START: ClientFilter = { asignated: true, tagsNames: true, ...BY_LAST_ACTIVITY }

// What the list asks the server for, in the order of the subscription's arguments.
export const limitClients = sessionKey<number>('limitClients', { default: PAGE })
export const searchClients = sessionKey<string>('searchClients')
export const filterTags = sessionKey<string[]>('filterTags')
export const andOrTags = sessionKey<'and' | 'or'>('andOrTags')
export const filterClients = sessionKey<ClientFilter>('filterClients', { default: START })

export const currentTable = sessionKey<ClientTable>('currentTable', { default: CLIENT_STATUS.ASIGNED })

/**
 * Whoever has signed up and may be anybody stands in a table of their own, where hundreds hide nobody. Who is looked for by
 * name is found all the same, and collaborators have one table for all.
 */
const filterInForce = (): ClientFilter => {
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
  filterInForce(),
]

/** The list without its page, by which the server finds everybody whom a bulk action is for. */
export const findFilters = (excluded: readonly string[]): FindFilters => ({
  _excludedClients: [...excluded],
  _searchClients: searchClients.value,
  _filterTags: filterTags.value && [...filterTags.value],
  _andOrTags: andOrTags.value,
  _filter: filterInForce(),
})

export const startList = () => {
  for (const key of [currentTable, limitClients, searchClients, filterTags, andOrTags, filterClients])
    key.clear()
}

const ASIGNATED: Partial<Record<ClientTable, boolean | null>> = {
  asigned: true,
  pending: false,
  archived: null,
}

/** Another table starts from its first page and its usual order; status and team member stay chosen. */
export const changeTable = (table: ClientTable) => {
  const { asignated, ...filter } = filterClients.value
  const wanted = table === CLIENT_STATUS.INVITED ? asignated : ASIGNATED[table]
  currentTable.set(table)
  andOrTags.set('or')
  searchClients.set('')
  filterTags.clear()
  limitClients.set(PAGE)
  filterClients.set({
    ...filter,
    ...(wanted !== undefined && { asignated: wanted }),
    tagsNames: true,
    ...BY_LAST_ACTIVITY,
  })
}

/** The sortable heads of the list, by their element ids. */
const ORDER_OF_HEAD: Record<string, ClientOrder> = {
  nameSort: 'personalData.name',
  planSort: 'subscriptionData.plan_name',
  activeDateSort: 'createdAt',
  complianceSort: 'subscriptionData.compliance.week',
  lastActSort: 'subscriptionData.compliance.lastCalEventCompleted',
  purchaseSort: 'subscriptionData.unreadPurchases',
}

export const checkSortOrderBy = (sort: string) => filterClients.value.orderBy === ORDER_OF_HEAD[sort]

/** A second click on the same head turns the order round; another head keeps the direction. */
export const sortTable = (sort: string) => {
  const { orderBy: before, order = -1, ...filter } = filterClients.value
  const orderBy = ORDER_OF_HEAD[sort]
  const turned = order === 1 ? -1 : 1
  filterClients.set({ ...filter, ...(orderBy && { orderBy }), order: orderBy === before ? turned : order })
}

/** A head and its direction, chosen at once. */
export const orderTable = ({ key, descending }: Sort) =>
  filterClients.set({ ...filterClients.value, orderBy: ORDER_OF_HEAD[key], order: descending ? -1 : 1 })

/** Doubling keeps the steps few; beyond a hundred rows at once the page would pause. */
export const loadMoreClients = () => {
  const limit = limitClients.value
  limitClients.set(limit + Math.min(limit, 100))
}

/** How many kinds of filter narrow the list now. */
export const filtersInForce = () => {
  const { status, professional } = filterClients.value
  return [filterTags.value?.length, status?.length, professional].filter(Boolean).length
}
