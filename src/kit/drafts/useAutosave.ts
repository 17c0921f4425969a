import { onScopeDispose, watch } from 'vue'

/** While the user types without a pause, `keep` is called every so many ms. */
const BETWEEN = 400

/**
 * Calls `keep` at once when `values` change, but at most every 400 ms. It does not wait until the page closes, because
 * phones may store nothing any more at that time.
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
