import { computed, reactive } from 'vue'
import type { CountName, PublicationArgs, PublicationName } from '@/both/contract'
import type { PageWanted } from '@/both/contract/lists'
import { LONGEST_PAGE } from '@/both/sizes'
import type { Collection } from '@/collections'
import { subscribe, type Subscription } from '@/core/connection'
import type { Sort } from './sorting'

/** The initial settings of a list. */
interface InitialSettings {
  pageSize?: number
  sort?: Sort
}

/**
 * Holds the page number, sort order and search text that a grid requests from the server. `grid` contains the props and
 * listeners of the `DataGrid`, for `v-bind`.
 */
export const useWantedPage = ({ pageSize = 25, sort }: InitialSettings = {}) => {
  const wanted: PageWanted = reactive({ page: 1, pageSize, sort, search: '', latest: [] })
  const changeSearch = (choice: Partial<PageWanted>) => Object.assign(wanted, choice, { latest: [] })
  const grid = {
    mode: 'server' as const,
    // Does not clear `latest`, the ids of the documents that were just saved. The first page shows these documents at
    // its top, which moves other documents to the second page. The server must know this when it sends the second page.
    'onUpdate:page': (page: number) => (wanted.page = page),
    'onUpdate:pageSize': (size: number) => (wanted.pageSize = size),
    'onUpdate:sort': (by?: Sort) => changeSearch({ sort: by }),
    'onUpdate:search': (search: string) => changeSearch({ search: search.slice(0, 200) }),
  }
  return { wanted, grid }
}

/** The publications that send one page of a list. */
export type ListName = {
  [N in PublicationName]: 'found' extends CountName<N> ? N : never
}[PublicationName]

/**
 * Loads a list page by page. The server searches, sorts and counts, so the list may be long.
 *
 *     const receipts = useServedList('allReceipts', Receipts, page => [page, filter.value])
 *     <DataGrid v-bind="receipts.grid" …>
 */
export const useServedList = <N extends ListName, Row extends { _id: string }>(
  name: N,
  collection: Collection<Row>,
  args: (page: PageWanted) => PublicationArgs<N>,
  initial?: InitialSettings,
) => {
  const { wanted, grid } = useWantedPage(initial)
  const subscription = subscribe<PublicationName>(name, () => args({ ...wanted })) as Subscription<N>
  return reactive({
    subscription,
    grid: computed(() => ({
      ...grid,
      page: wanted.page,
      pageSize: wanted.pageSize,
      longestPage: LONGEST_PAGE,
      sort: wanted.sort,
      search: wanted.search,
      rows: subscription.find(collection),
      total: subscription.count('found' as never),
      loading: !subscription.ready,
      error: subscription.error as unknown,
    })),
    /**
     * Call this after a document was saved. Shows the document at the top of the first page, even if it does not match
     * the search, until the user searches or sorts again.
     */
    showSaved: (id: string) =>
      Object.assign(wanted, { page: 1, latest: [id, ...(wanted.latest ?? [])].slice(0, 20) }),
    showFirstPage: () => Object.assign(wanted, { page: 1, latest: [] }),
  })
}
