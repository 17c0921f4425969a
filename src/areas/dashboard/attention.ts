import { computed, reactive, ref } from 'vue'
import type { Attention } from '@/both/contract/dashboard'
import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { isAtLeast } from '@/kit/widths'

const MORE = 20
/**
 * Returns how many rows a card shows at first. Narrow windows show fewer rows, because the cards are below each other
 * there.
 */
export const firstRows = () => (isAtLeast(1164) ? MORE : 5)

/** The clients who need attention for the given reason, with paging. */
export const useAttention = (reason: Attention, order?: () => 1 | -1) => {
  const limit = ref(firstRows())
  const found = subscribe('allClientsToDashboardPT', () => [reason, limit.value, order?.()])
  return reactive({
    rows: computed(() => found.find(Clients)),
    total: computed(() => found.count('clientsAllCount')),
    ready: computed(() => found.ready),
    error: computed(() => found.error),
    showMore: () => (limit.value += MORE),
  })
}
