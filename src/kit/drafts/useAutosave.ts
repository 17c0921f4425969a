import { onScopeDispose, watch } from 'vue'

/** The shortest time between two calls of `store`, in ms. */
const INTERVAL = 400

/**
 * Calls `store` immediately when `values` change, but at most every 400 ms. Storing the values only when the page
 * closes is not enough, because phones may stop the page without notice.
 */
export const useAutosave = (values: () => unknown, store: () => void) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isChanged = false
  const storeNow = () => {
    isChanged = false
    clearTimeout(timer)
    timer = setTimeout(() => {
      timer = undefined
      if (isChanged) storeNow()
    }, INTERVAL)
    store()
  }
  const storePending = () => void (isChanged && storeNow())
  const note = () => {
    isChanged = true
    if (!timer) storeNow()
  }
  watch(values, note, { deep: true })
  addEventListener('pagehide', storePending)
  document.addEventListener('visibilitychange', storePending)
  onScopeDispose(() => {
    storePending()
    clearTimeout(timer)
    removeEventListener('pagehide', storePending)
    document.removeEventListener('visibilitychange', storePending)
  })
}
