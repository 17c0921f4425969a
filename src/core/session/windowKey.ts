import { inTab } from './browserStorage'

const isReloaded = () =>
  performance
    .getEntriesByType?.('navigation')
    .some(entry => (entry as PerformanceNavigationTiming).type !== 'navigate')

/**
 * What this window alone keeps, also over a reload where the browser lets it. An address that is opened anew, perhaps by
 * somebody else on the same device, begins without it.
 */
export const windowKey = <T>(name: string) => {
  let value: T | undefined
  if (isReloaded()) {
    const kept = inTab(storage => storage.getItem(name))
    value = kept ? (JSON.parse(kept) as T) : undefined
  } else inTab(storage => storage.removeItem(name))
  return {
    get value() {
      return value
    },
    /** `kept` is what a reload finds, where that is less. */
    set(now: T | undefined, kept = now) {
      value = now
      inTab(storage => (kept ? storage.setItem(name, JSON.stringify(kept)) : storage.removeItem(name)))
    },
  }
}
