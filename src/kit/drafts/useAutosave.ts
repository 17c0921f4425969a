import { onScopeDispose, watch } from 'vue'

/** The shortest time between two calls of `keep`, in ms. */
const BETWEEN = 400

/**
 * Calls `keep` when `values` change: at once, but at most every 400 ms. To store the values only when the page closes
 * would be too late, because phones may stop the page before anything is stored.
 */
export const useAutosave = (values: () => unknown, keep: () => void) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isChanged = false
  const keepNow = () => {
    isChanged = false
    clearTimeout(timer)
    timer = setTimeout(() => {
      timer = undefined
      if (isChanged) keepNow()
    }, BETWEEN)
    keep()
  }
  const keepRest = () => void (isChanged && keepNow())
  const note = () => {
    isChanged = true
    if (!timer) keepNow()
  }
  watch(values, note, { deep: true })
  addEventListener('pagehide', keepRest)
  document.addEventListener('visibilitychange', keepRest)
  onScopeDispose(() => {
    keepRest()
    clearTimeout(timer)
    removeEventListener('pagehide', keepRest)
    document.removeEventListener('visibilitychange', keepRest)
  })
}
