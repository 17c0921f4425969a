import { watchEffect } from 'vue'

/** Makes the browser ask before the page is closed or reloaded, until the returned function is called. */
export const warnBeforeUnload = () => {
  const ask = (event: Event) => event.preventDefault()
  addEventListener('beforeunload', ask)
  return () => removeEventListener('beforeunload', ask)
}
export const warnBeforeUnloadWhile = (isNeeded: () => boolean) =>
  watchEffect(onCleanup => void (isNeeded() && onCleanup(warnBeforeUnload())))
