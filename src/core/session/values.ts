import { isRecord } from '@/both/frozen'

/** Whether two values are deeply equal. Unlike in `both/selector`, null and undefined are different. */
export const areEqual = (one: unknown, other: unknown): boolean => {
  if (Object.is(one, other)) return true
  if (one instanceof Date && other instanceof Date) return Object.is(one.getTime(), other.getTime())
  if (Array.isArray(one) !== Array.isArray(other)) return false
  if (!(Array.isArray(one) && Array.isArray(other)) && !(isRecord(one) && isRecord(other))) return false
  const [fields, others] = [one as Record<string, unknown>, other as Record<string, unknown>]
  const keys = Object.keys(fields)
  return (
    keys.length === Object.keys(others).length &&
    keys.every(key => Object.hasOwn(others, key) && areEqual(fields[key], others[key]))
  )
}
