import { nextTick, onScopeDispose, ref, watch, type ShallowRef } from 'vue'

/** So near to the end somebody reads the newest messages. */
const NEAR = 80

/** The rows before the eyes, each with its place. */
const rowsInView = (list: HTMLElement) => {
  const { top, bottom } = list.getBoundingClientRect()
  return [...list.querySelectorAll('ol > li:not(.more)')].flatMap(row => {
    const place = row.getBoundingClientRect()
    return place.bottom > top && place.top < bottom ? [{ row, top: place.top }] : []
  })
}

/**
 * Keeps a growing list where its reader is: at the end, also when a keyboard makes it lower, or with what was being
 * read, while older rows arrive above or newer ones below.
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

  // Also where the oldest leave a full page as new ones come.
  watch(rows, async () => {
    const seen = isAtEnd.value || !list.value ? [] : rowsInView(list.value)
    await nextTick()
    const kept = seen.find(({ row }) => row.isConnected)
    if (isAtEnd.value) toEnd()
    else if (kept) list.value!.scrollTop += kept.row.getBoundingClientRect().top - kept.top
  })

  const sizes = new ResizeObserver(() => isAtEnd.value && toEnd())
  watch(list, element => element && sizes.observe(element), { flush: 'post', immediate: true })
  onScopeDispose(() => sizes.disconnect())
  return { isAtEnd, follow, toEnd }
}
