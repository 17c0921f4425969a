import { computed, onScopeDispose, watch } from 'vue'
import { connection, Offline } from '@/core/connection'
import { useAction } from '@/kit/actions'
import { showRefusal } from '@/kit/messages'
import { keepDraft, keptDraft } from './keptRun'

/**
 * Stores a result now, or as soon as there is a connection again and all is at hand; `waits` says so meanwhile. That
 * it is due is kept on the device: it outlives a phone that closes the page, and ends when its screen is left. A
 * refusal shows its reason, and another try is free.
 */
export const useStoring = (draftId: () => string, store: () => Promise<unknown>, isReady: () => boolean) => {
  const isOnline = computed(() => connection.state.value === 'online')
  const isDue = computed(() => !!keptDraft(draftId()).isDue)
  const save = () => keepDraft(draftId(), { isDue: true })
  const giveUp = () => isDue.value && keepDraft(draftId(), { isDue: false })

  const { run, busy } = useAction(store, error => {
    if (error instanceof Offline && !isOnline.value) return
    giveUp()
    showRefusal(error)
  })
  watch(
    () => isDue.value && isOnline.value && !busy.value && isReady(),
    async mayStore => mayStore && (await run()) && giveUp(),
    { immediate: true },
  )
  onScopeDispose(giveUp)
  return { save, busy, waits: computed(() => isDue.value && !isOnline.value) }
}
