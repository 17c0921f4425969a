import { inTab } from './browserStorage'

const isReloaded = () =>
  performance
    .getEntriesByType?.('navigation')
    .some(entry => (entry as PerformanceNavigationTiming).type !== 'navigate')

/**
 * Defines a value for this window only. The value survives a reload. It is deleted when the page is opened again, for
 * example by a link, because another person may be using the device.
 */
export const windowKey = <T>(name: string) => {
  let value: T | undefined
  if (isReloaded()) {
    const stored = inTab(storage => storage.getItem(name))
    value = stored ? (JSON.parse(stored) as T) : undefined
  } else inTab(storage => storage.removeItem(name))
  return {
    get value() {
      return value
    },
    /** `storedPart` is the part of the value that survives a reload. Default: the whole value. */
    set(newValue: T | undefined, storedPart = newValue) {
      value = newValue
      inTab(storage =>
        storedPart ? storage.setItem(name, JSON.stringify(storedPart)) : storage.removeItem(name),
      )
    },
  }
}
