import { shallowRef, watch } from 'vue'
import type { Draft, Drafts, OpenDraft } from './drafts'

/**
 * Opens the draft that belongs to `place`, for example to the program in the address of a page. When `place` changes,
 * closes this draft and opens the next one. Undefined while unfinished drafts are being looked up.
 */
export const useWriting = <D extends Draft>(drafts: Drafts<D>, place: () => D['place']) => {
  const writing = shallowRef<OpenDraft<D>>()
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
