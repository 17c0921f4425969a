import { nextTick, onScopeDispose, ref, watch, type ShallowRef } from 'vue'

/** In px. If the end of the list is closer than this, the list is treated as scrolled to the end. */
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
 * Keeps the scroll position of a list that grows. If the user has scrolled to the end, the list stays at the end, even
 * when the on-screen keyboard opens. Otherwise, the visible rows stay where they are.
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

  // Watches the rows and not their number, which stays the same if an old row is removed for each new row.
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
