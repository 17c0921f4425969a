import { inTab } from './browserStorage'

const isReloaded = () =>
  performance
    .getEntriesByType?.('navigation')
    .some(entry => (entry as PerformanceNavigationTiming).type !== 'navigate')

/**
 * A value for this window alone, which survives a reload if the browser allows storage. Opening the page again by its
 * address deletes the value, because another person may use the device by then.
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
    /** `kept` is the part of the value that survives a reload. Default: all of it. */
    set(now: T | undefined, kept = now) {
      value = now
      inTab(storage => (kept ? storage.setItem(name, JSON.stringify(kept)) : storage.removeItem(name)))
    },
  }
}
