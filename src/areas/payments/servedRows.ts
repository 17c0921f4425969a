import { reactive, ref, shallowRef, watch } from 'vue'
import type { PageWanted } from '@/both/contract/payments'
import type { Sort } from '@/kit/grid/sorting'
import { business } from '@/core/whoAmI'
import { reloads } from './invoices'

type Answer<Row> = Promise<{ data: readonly Row[]; total: number }>

/** For a grid, `v-bind`: rows of the payment account, of which the server counts, sorts and sends one page. */
export const useServedRows = <Row extends { id: string }>(
  ask: (account: string, page: PageWanted) => Answer<Row>,
  /** When it changes, the first page is asked for. */
  filter: () => unknown = () => undefined,
) => {
  const page = ref(1)
  const pageSize = ref(10)
  const sort = ref<Sort>()
  const search = ref('')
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

  /** An older answer never replaces a newer one. */
  const load = async () => {
    const request = ++lastRequest
    const stripeUserId = account()
    loading.value = !!stripeUserId || !business.value
    if (!stripeUserId) return show({ data: [], total: 0 })
    error.value = undefined
    const wanted = { page: page.value, pageSize: pageSize.value, search: search.value }
    try {
      const answer = await ask(stripeUserId, { ...wanted, sort: sort.value as PageWanted['sort'] })
      if (request === lastRequest) show(answer)
    } catch (reason) {
      if (request === lastRequest) error.value = reason
    }
    if (request === lastRequest) loading.value = false
  }

  watch(filter, () => (page.value = 1))
  watch([account, page, pageSize, sort, search, filter, reloads], load, { immediate: true })

  return reactive({
    mode: 'server' as const,
    ...{ rows, total, loading, error, page, pageSize, sort, search },
    rowId: ({ id }: Row) => id,
    retry: load,
    'onUpdate:page': (wanted: number) => (page.value = wanted),
    'onUpdate:pageSize': (wanted: number) => (pageSize.value = wanted),
    'onUpdate:sort': (wanted?: Sort) => (sort.value = wanted),
    'onUpdate:search': (wanted: string) => (search.value = wanted),
  })
}
