import { isPlainObject } from './selector'

/** A file, or its bytes, which stay what they are. */
export const isFile = (value: unknown) => value instanceof Blob || value instanceof ArrayBuffer

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  isPlainObject(value) && !isFile(value)

/** Documents are shared by all screens, so nobody may change one in place. */
export const freeze = <T>(value: T): T => {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value
  for (const member of Object.values(value)) freeze(member)
  return Object.freeze(value)
}

const copyWith = <T>(copyField: <F>(field: F) => F, value: T): T => {
  if (value instanceof Date) return new Date(value) as T
  if (Array.isArray(value)) return Array.from(value, field => copyField(field)) as T
  if (!isRecord(value)) return value
  const copied: Record<string, unknown> = { ...value }
  for (const key of Object.keys(copied)) {
    if (typeof copied[key] === 'object') copied[key] = copyField(copied[key])
  }
  return copied as T
}

/** For values that somebody else goes on changing, such as the model of a form. */
export const copy = <T>(value: T): T => copyWith(copy, value)

/** For values that nobody may change from here on. What is frozen already needs no second copy. */
export const frozenCopy = <T>(value: T): T => {
  if (Object.isFrozen(value)) return value
  const copied = copyWith(frozenCopy, value)
  return copied === value ? value : Object.freeze(copied)
}
