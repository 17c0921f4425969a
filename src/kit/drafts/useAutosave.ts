import { onScopeDispose, watch } from 'vue'

/** Of those who type without a pause, so much can be lost at most. */
const BETWEEN = 400

/**
 * Calls `keep` when `values` have changed: at once, since phones store nothing any more when the page goes, but not with
 * every key.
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
