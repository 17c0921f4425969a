const isPlain = (value: object) => {
  const prototype = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}

const copyOf = (value: object): object => {
  if (value instanceof Date) return new Date(value)
  if (Array.isArray(value)) return Array.from(value, field => frozenCopy(field))
  const copy: Record<string, unknown> = { ...value }
  for (const key of Object.keys(copy)) {
    if (typeof copy[key] === 'object') copy[key] = frozenCopy(copy[key])
  }
  return copy
}

/**
 * A copy that nobody can change. What is frozen already is frozen to the last leaf, as documents and session
 * values are, and needs no second copy. What is not plain data, such as a file, is shared as it is.
 */
export const frozenCopy = <T>(value: T): T => {
  if (value === null || typeof value !== 'object' || Object.isFrozen(value)) return value
  if (!(value instanceof Date || Array.isArray(value) || isPlain(value))) return value
  return Object.freeze(copyOf(value)) as T
}

export const areEqual = (a: unknown, b: unknown): boolean => {
  if (Object.is(a, b)) return true
  if (!a || !b || typeof a !== 'object' || typeof b !== 'object') return false
  if (a instanceof Date && b instanceof Date) return Object.is(a.getTime(), b.getTime())
  if (Array.isArray(a) !== Array.isArray(b) || !(Array.isArray(a) || (isPlain(a) && isPlain(b)))) return false
  const keys = Object.keys(a)
  return (
    keys.length === Object.keys(b).length &&
    keys.every(key => Object.hasOwn(b, key) && areEqual(a[key as keyof object], b[key as keyof object]))
  )
}
