import { nextTick, onScopeDispose, ref, watch, type ShallowRef } from 'vue'

/** So near to the end somebody reads the newest messages. */
const NEAR = 80

/**
 * Keeps a growing list where its reader is: at the end, also when a keyboard makes it lower, or with what was being
 * read, while older rows arrive above or newer ones below.
 */
export const useScrolling = (
  list: Readonly<ShallowRef<HTMLElement | null>>,
  rows: () => readonly { _id: string }[],
) => {
  const isAtEnd = ref(true)
  const follow = () => {
    const { scrollHeight, scrollTop, clientHeight } = list.value!
    isAtEnd.value = scrollHeight - scrollTop - clientHeight < NEAR
  }
  const toEnd = () => {
    isAtEnd.value = true
    list.value?.scrollTo({ top: list.value.scrollHeight })
  }

  watch(rows, async (now, before) => {
    const { scrollHeight = 0, scrollTop = 0 } = list.value ?? {}
    const hasOlder = !!before.length && now[0]?._id !== before[0]!._id
    await nextTick()
    if (isAtEnd.value) toEnd()
    else if (hasOlder) list.value!.scrollTop = list.value!.scrollHeight - scrollHeight + scrollTop
  })

  const sizes = new ResizeObserver(() => isAtEnd.value && toEnd())
  watch(list, element => element && sizes.observe(element), { flush: 'post', immediate: true })
  onScopeDispose(() => sizes.disconnect())
  return { isAtEnd, follow, toEnd }
}
