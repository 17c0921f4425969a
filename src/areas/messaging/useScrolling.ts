import { nextTick, onScopeDispose, ref, watch, type ShallowRef } from 'vue'

/** Within so many pixels of the end, the list counts as scrolled to the end. */
const NEAR = 80

/** Returns the visible rows with their positions. */
const rowsInView = (list: HTMLElement) => {
  const { top, bottom } = list.getBoundingClientRect()
  return [...list.querySelectorAll('ol > li:not(.more)')].flatMap(row => {
    const place = row.getBoundingClientRect()
    return place.bottom > top && place.top < bottom ? [{ row, top: place.top }] : []
  })
}

/**
 * Keeps the scroll position of a list that grows. At the end, the list stays at the end, also when the on-screen
 * keyboard makes it lower. Otherwise the visible rows stay where they are.
 */
export const useScrolling = (list: Readonly<ShallowRef<HTMLElement | null>>, rows: () => unknown) => {
  const isAtEnd = ref(true)
  const follow = () => {
    const { scrollHeight, scrollTop, clientHeight } = list.value!
    isAtEnd.value = scrollHeight - scrollTop - clientHeight < NEAR
  }
  const toEnd = () => {
    isAtEnd.value = true
    list.value?.scrollTo({ top: list.value.scrollHeight })
  }

  // Runs for every change of the rows, because a full page drops its oldest row for each new one.
  watch(rows, async () => {
    const seen = isAtEnd.value || !list.value ? [] : rowsInView(list.value)
    await nextTick()
    const anchor = seen.find(({ row }) => row.isConnected)
    if (isAtEnd.value) toEnd()
    else if (anchor) list.value!.scrollTop += anchor.row.getBoundingClientRect().top - anchor.top
  })

  const sizes = new ResizeObserver(() => isAtEnd.value && toEnd())
  watch(list, element => element && sizes.observe(element), { flush: 'post', immediate: true })
  onScopeDispose(() => sizes.disconnect())
  return { isAtEnd, follow, toEnd }
}
