/** Compares stored values. Selectors and sorting use the same rules. */

export const isPlainObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date)

const isAbsent = (value: unknown) => value === undefined || value === null

/** Compares two values deeply. Null equals undefined, and dates are compared by their time. */
export const isEqual = (one: unknown, other: unknown): boolean => {
  if (one === other || (isAbsent(one) && isAbsent(other))) return true
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other)
    return Number.isNaN(one) && Number.isNaN(other)
  if (one instanceof Date || other instanceof Date)
    return +one === +other && one instanceof Date && other instanceof Date
  if (Array.isArray(one) || Array.isArray(other)) {
    if (!Array.isArray(one) || !Array.isArray(other) || one.length !== other.length) return false
    return one.every((member, index) => isEqual(member, other[index]))
  }
  const [fields, otherFields] = [one as Record<string, unknown>, other as Record<string, unknown>]
  const keys = Object.keys(fields)
  if (keys.length !== Object.keys(otherFields).length) return false
  return keys.every(key => key in otherFields && isEqual(fields[key], otherFields[key]))
}

/**
 * Returns the rank of the value's type, which sorts values of different types. Invalid dates and NaN have ranks of
 * their own.
 */
const rankOf = (value: unknown) => {
  if (isAbsent(value)) return 0
  if (typeof value === 'number') return Number.isNaN(value) ? 0.5 : 1
  if (typeof value === 'string') return 2
  if (value instanceof Date) return Number.isNaN(+value) ? 5.5 : 6
  if (Array.isArray(value)) return 4
  return typeof value === 'boolean' ? 5 : 3
}

export const isSameKind = (one: unknown, other: unknown) => rankOf(one) === rankOf(other)

export const compare = (one: unknown, other: unknown): number => {
  if (one === other) return 0
  const rank = rankOf(one)
  const difference = rank - rankOf(other)
  if (difference || rank === 0) return difference
  if (rank === 3 || rank === 4) return compareMembers(one as object, other as object)
  return (one as number) < (other as number) ? -1 : (one as number) > (other as number) ? 1 : 0
}

const compareMembers = (one: object, other: object) => {
  const [members, others] = [Object.entries(one).flat(), Object.entries(other).flat()]
  for (let index = 0; index < Math.min(members.length, others.length); index++) {
    const difference = compare(members[index], others[index])
    if (difference) return difference
  }
  return members.length - others.length
}
