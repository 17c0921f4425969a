/** The objects that this file has frozen to the last leaf, so that they never need a second copy. */
const frozen = new WeakSet<object>()

const isPlain = (value: object) => [Object.prototype, null].includes(Object.getPrototypeOf(value))

const copyOf = (value: object): object => {
  if (value instanceof Date) return new Date(value)
  if (Array.isArray(value)) return Array.from(value, field => frozenCopy(field))
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, frozenCopy(field)]))
}

/** A copy that nobody can change. What is not plain data, such as a file, is shared as it is. */
export const frozenCopy = <T>(value: T): T => {
  if (value === null || typeof value !== 'object' || frozen.has(value)) return value
  if (!(value instanceof Date || Array.isArray(value) || isPlain(value))) return value
  const copy = Object.freeze(copyOf(value))
  frozen.add(copy)
  return copy as T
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
