import { inTab } from './browserStorage'

const isReloaded = () =>
  performance
    .getEntriesByType?.('navigation')
    .some(entry => (entry as PerformanceNavigationTiming).type !== 'navigate')

/**
 * A value for this window alone, which survives a reload if the browser allows it. It is deleted when an address is
 * opened anew, because that may be another person on the same device.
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
