import { shallowRef, watch } from 'vue'
import type { Draft, Drafts, Writing } from './drafts'

/** For the thing that a page shows. Nothing until it is known what was left unfinished there. */
export const useWriting = <D extends Draft>(drafts: Drafts<D>, place: () => D['place']) => {
  const writing = shallowRef<Writing<D>>()
  watch(
    place,
    async (wanted, _before, onCleanup) => {
      let isLeft = false
      onCleanup(() => {
        isLeft = true
        writing.value?.leave()
        writing.value = undefined
      })
      const found = await drafts.open(wanted)
      if (isLeft) found.leave()
      else writing.value = found
    },
    { immediate: true },
  )
  return writing
}
