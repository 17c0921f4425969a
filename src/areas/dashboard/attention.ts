import { computed, reactive, ref } from 'vue'
import type { Attention } from '@/both/contract/dashboard'
import { Clients } from '@/collections'
import { subscribe } from '@/core/connection'
import { isAtLeast } from '@/kit/widths'

const MORE = 20
/** Where the cards stand below each other, the first must not push the others out of sight. */
export const firstRows = () => (isAtLeast(1164) ? MORE : 5)

/** Who needs attention for one reason, as many as were asked for. */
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
