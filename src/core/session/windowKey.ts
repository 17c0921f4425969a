import { inTab } from './browserStorage'

const isReloaded = () =>
  performance
    .getEntriesByType?.('navigation')
    .some(entry => (entry as PerformanceNavigationTiming).type !== 'navigate')

/**
 * A value for this window only. It survives a reload. Opening the page anew deletes the value, because another person
 * may be using the device.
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
    /** `storedPart` is the part of the value that survives a reload. Default: all of it. */
    set(newValue: T | undefined, storedPart = newValue) {
      value = newValue
      inTab(storage =>
        storedPart ? storage.setItem(name, JSON.stringify(storedPart)) : storage.removeItem(name),
      )
    },
  }
}
