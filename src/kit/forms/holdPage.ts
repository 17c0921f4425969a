import { watchEffect } from 'vue'

/** The browser asks in its own words before the whole page goes, until the function that this gives is called. */
export const holdPage = () => {
  const ask = (event: Event) => event.preventDefault()
  addEventListener('beforeunload', ask)
  return () => removeEventListener('beforeunload', ask)
}
export const holdPageWhile = (isNeeded: () => boolean) =>
  watchEffect(onCleanup => void (isNeeded() && onCleanup(holdPage())))
