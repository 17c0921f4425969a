import { onScopeDispose, watch } from 'vue'

const TYPING_PAUSE = 400

/** Calls `keep` whenever `values` have changed, once the typing pauses, and before the page or its part goes. */
export const useAutosave = (values: () => unknown, keepNow: () => void) => {
  let timer: ReturnType<typeof setTimeout> | undefined
  const keep = () => {
    clearTimeout(timer)
    timer = undefined
    keepNow()
  }
  const keepAtOnce = () => void (timer && keep())
  const keepSoon = () => {
    clearTimeout(timer)
    timer = setTimeout(keep, TYPING_PAUSE)
  }
  watch(values, keepSoon, { deep: true })
  addEventListener('pagehide', keepAtOnce)
  document.addEventListener('visibilitychange', keepAtOnce)
  onScopeDispose(() => {
    keepAtOnce()
    removeEventListener('pagehide', keepAtOnce)
    document.removeEventListener('visibilitychange', keepAtOnce)
  })
}
