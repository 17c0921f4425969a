import { isPlainObject } from '@/both/selector'

/** Joins two versions of a document at every depth. A list is a single value, of which the newer one wins. */
export const merge = <T>(older: T, newer: T): T => {
  if (older === newer) return newer
  if (!isPlainObject(older) || !isPlainObject(newer)) return newer
  const union: Record<string, unknown> = { ...older }
  for (const [key, value] of Object.entries(newer)) {
    union[key] = key in union ? merge(union[key], value) : value
  }
  return union as T
}
