import { computed, ref, watch, type ShallowRef, type WatchSource } from 'vue'
import { whenNear } from '../layout/whenNear'

const STEP = 100

/**
 * Draws the first 100 items of a long list, and 100 more whenever the user scrolls near the end. `end` is an element
 * behind the last item that is drawn. When one of the sources in `resetOn` changes, the list starts again with 100
 * items.
 */
export const useGrowingList = <Item>(
  items: () => readonly Item[],
  end: Readonly<ShallowRef<HTMLElement | null>>,
  resetOn: WatchSource[],
) => {
  const limit = ref(STEP)
  watch(resetOn, () => (limit.value = STEP))
  whenNear(end, () => (limit.value += STEP))
  return {
    drawn: computed(() => items().slice(0, limit.value)),
    hasMore: computed(() => items().length > limit.value),
    drawUpTo: (index: number) => (limit.value = Math.max(limit.value, index + 1)),
  }
}
