import { watchEffect } from 'vue'

/** Makes the browser ask before the page is closed or reloaded. Returns a function that ends this. */
export const warnBeforeUnload = () => {
  const ask = (event: Event) => event.preventDefault()
  addEventListener('beforeunload', ask)
  return () => removeEventListener('beforeunload', ask)
}
export const warnBeforeUnloadWhile = (isNeeded: () => boolean) =>
  watchEffect(onCleanup => void (isNeeded() && onCleanup(warnBeforeUnload())))
