import { shallowRef, watch } from 'vue'
import type { Draft, Drafts, OpenDraft } from './drafts'

/**
 * Opens the draft that belongs to `place`, for example to the program in the address of a page. When `place` changes,
 * closes this draft and opens the draft of the new place. The returned value is undefined while a draft is being
 * opened.
 */
export const useOpenDraft = <D extends Draft>(drafts: Drafts<D>, place: () => D['place']) => {
  const openDraft = shallowRef<OpenDraft<D>>()
  watch(
    place,
    async (wanted, _before, onCleanup) => {
      let isStale = false
      onCleanup(() => {
        isStale = true
        openDraft.value?.leave()
        openDraft.value = undefined
      })
      const draft = await drafts.open(wanted)
      if (isStale) draft.leave()
      else openDraft.value = draft
    },
    { immediate: true },
  )
  return openDraft
}
