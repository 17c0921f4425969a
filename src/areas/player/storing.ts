import { computed, ref, watch } from 'vue'
import { connection, Offline } from '@/core/connection'
import { useAction } from '@/kit/actions'
import { showRefusal } from '@/kit/messages'

/**
 * Stores a result now, or as soon as there is a connection again, for as long as its screen is open. Until then
 * `waits` says so. A refusal shows its reason, and another try is free.
 */
export const useStoring = (store: () => Promise<unknown>) => {
  const isDue = ref(false)
  const { run, busy } = useAction(store, error => {
    isDue.value = error instanceof Offline
    if (!isDue.value) showRefusal(error)
  })
  const isOffline = computed(() => connection.state.value !== 'online')
  watch(isOffline, offline => {
    if (offline || !isDue.value) return
    isDue.value = false
    void run()
  })
  return { save: run, busy, waits: computed(() => isDue.value || (busy.value && isOffline.value)) }
}
