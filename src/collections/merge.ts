import { isPlainObject } from '@/both/selector'

/**
 * Combines the fields of two versions of a document at every depth. If a field is in both versions, the newer value
 * wins. Lists are not combined.
 */
export const merge = <T>(older: T, newer: T): T => {
  if (older === newer) return newer
  if (!isPlainObject(older) || !isPlainObject(newer)) return newer
  const union: Record<string, unknown> = { ...older }
  for (const [key, value] of Object.entries(newer)) {
    union[key] = key in union ? merge(union[key], value) : value
  }
  return union as T
}
