import { computed, reactive } from 'vue'
import type { CountName, PublicationArgs, PublicationName } from '@/both/contract'
import type { PageWanted } from '@/both/contract/lists'
import type { Collection } from '@/collections'
import { subscribe, type Subscription } from '@/core/connection'
import type { Sort } from './sorting'

interface First {
  pageSize?: number
  sort?: Sort
}

/** The page that a grid wants of the server, and for the grid, `v-bind`, what changes it. */
export const useWantedPage = ({ pageSize = 25, sort }: First = {}) => {
  const wanted: PageWanted = reactive({ page: 1, pageSize, sort, search: '', latest: [] })
  const lookFor = (choice: Partial<PageWanted>) => Object.assign(wanted, choice, { latest: [] })
  const grid = {
    mode: 'server' as const,
    // What stands on top of the first page stays there, or the next one would leave out as many rows.
    'onUpdate:page': (page: number) => (wanted.page = page),
    'onUpdate:pageSize': (size: number) => (wanted.pageSize = size),
    'onUpdate:sort': (by?: Sort) => lookFor({ sort: by }),
    'onUpdate:search': (search: string) => lookFor({ search: search.slice(0, 200) }),
  }
  return { wanted, grid }
}

/** The publications that send one page of their list. */
export type ListName = {
  [N in PublicationName]: 'found' extends CountName<N> ? N : never
}[PublicationName]

/**
 * A list that may be long: the server finds, sorts and counts, and sends the page that is in view.
 *
 *     const receipts = useServedList('allReceipts', Receipts, page => [page, filter.value])
 *     <DataGrid v-bind="receipts.grid" …>
 */
export const useServedList = <N extends ListName, Row extends { _id: string }>(
  name: N,
  collection: Collection<Row>,
  args: (page: PageWanted) => PublicationArgs<N>,
  first?: First,
) => {
  const { wanted, grid } = useWantedPage(first)
  const subscription = subscribe<PublicationName>(name, () => args({ ...wanted })) as Subscription<N>
  return reactive({
    subscription,
    grid: computed(() => ({
      ...grid,
      page: wanted.page,
      pageSize: wanted.pageSize,
      sort: wanted.sort,
      search: wanted.search,
      rows: subscription.find(collection),
      total: subscription.count('found' as never),
      loading: !subscription.ready,
      error: subscription.error as unknown,
    })),
    /** Whatever was looked for, what was just saved stands on top until somebody looks for something else. */
    showSaved: (id: string) =>
      Object.assign(wanted, { page: 1, latest: [id, ...(wanted.latest ?? [])].slice(0, 20) }),
    showFirstPage: () => Object.assign(wanted, { page: 1, latest: [] }),
  })
}
