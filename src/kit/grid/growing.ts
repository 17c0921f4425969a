import { computed, ref, watch, type ShallowRef, type WatchSource } from 'vue'

const STEP = 100

/** A long list is drawn as far as it has been scrolled: `end` stands behind the last item drawn. */
export const useGrowingList = <Item>(
  items: () => readonly Item[],
  end: Readonly<ShallowRef<HTMLElement | null>>,
  anotherList: WatchSource[],
) => {
  const limit = ref(STEP)
  watch(anotherList, () => (limit.value = STEP))
  watch(end, (element, _, onCleanup) => {
    if (!element) return
    const observer = new IntersectionObserver(
      ([entry]) => {
        if (entry.isIntersecting) limit.value += STEP
      },
      { rootMargin: '800px' },
    )
    observer.observe(element)
    onCleanup(() => observer.disconnect())
  })
  return {
    drawn: computed(() => items().slice(0, limit.value)),
    hasMore: computed(() => items().length > limit.value),
    drawUpTo: (index: number) => (limit.value = Math.max(limit.value, index + 1)),
  }
}
