import { reactive, ref, shallowRef, toRefs, watch } from 'vue'
import type { RowsWanted } from '@/both/contract/payments'
import { useWantedPage } from '@/kit/grid/servedList'
import { business } from '@/core/whoAmI'
import { reloadCount } from './invoices'

type Answer<Row> = Promise<{ data: readonly Row[]; total: number }>

/**
 * Loads rows of the payment account page by page. The server sorts, filters and counts the rows. Use the result with
 * `v-bind` on a `DataGrid`.
 */
export const useServedRows = <Row extends { id: string }>(
  loadPage: (account: string, page: RowsWanted) => Answer<Row>,
  /** Returns the values of the filter. When these values change, the list returns to its first page. */
  filter: () => unknown = () => undefined,
) => {
  const { wanted, grid } = useWantedPage({ pageSize: 10 })
  const { page, pageSize, sort, search } = toRefs(wanted)
  const rows = shallowRef<readonly Row[]>([])
  const total = ref(0)
  const loading = ref(true)
  const error = shallowRef<unknown>()
  let lastRequest = 0

  const account = () => business.value?.paymentsData?.stripe_user_id
  const show = (answer: Awaited<Answer<Row>>) => {
    rows.value = answer.data
    total.value = answer.total
  }

  /** Loads the current page. Ignores the response if a newer request was sent. */
  const load = async () => {
    const request = ++lastRequest
    const stripeUserId = account()
    loading.value = !!stripeUserId || !business.value
    if (!stripeUserId) return show({ data: [], total: 0 })
    error.value = undefined
    try {
      const answer = await loadPage(stripeUserId, { ...wanted } as RowsWanted)
      if (request === lastRequest) show(answer)
    } catch (reason) {
      if (request === lastRequest) error.value = reason
    }
    if (request === lastRequest) loading.value = false
  }

  watch(filter, () => (wanted.page = 1))
  watch([account, () => ({ ...wanted }), filter, reloadCount], load, { immediate: true })

  return reactive({
    ...grid,
    page,
    pageSize,
    sort,
    search,
    rows,
    total,
    loading,
    error,
    rowId: ({ id }: Row) => id,
    retry: load,
  })
}
