import { computed, ref, watch, type ShallowRef, type WatchSource } from 'vue'
import { whenNear } from '../layout/whenNear'

const STEP = 100

/** A long list is drawn as far as it has been scrolled: `end` stands behind the last item drawn. */
export const useGrowingList = <Item>(
  items: () => readonly Item[],
  end: Readonly<ShallowRef<HTMLElement | null>>,
  anotherList: WatchSource[],
) => {
  const limit = ref(STEP)
  watch(anotherList, () => (limit.value = STEP))
  whenNear(end, () => (limit.value += STEP))
  return {
    drawn: computed(() => items().slice(0, limit.value)),
    hasMore: computed(() => items().length > limit.value),
    drawUpTo: (index: number) => (limit.value = Math.max(limit.value, index + 1)),
  }
}
