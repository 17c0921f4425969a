import { isPlainObject } from './selector'

/** Whether a value is a file or its content. Such values are never copied or frozen. */
export const isFile = (value: unknown) => value instanceof Blob || value instanceof ArrayBuffer

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  isPlainObject(value) && !isFile(value)

/** Freezes a value and everything in it. All screens share the same documents, so these must not be changed. */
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

/** Copies a value and everything in it, for example to edit it in a form. */
export const copy = <T>(value: T): T => copyWith(copy, value)

/** Returns a frozen copy. Parts that are already frozen are not copied. */
export const frozenCopy = <T>(value: T): T => {
  if (Object.isFrozen(value)) return value
  const copied = copyWith(frozenCopy, value)
  return copied === value ? value : Object.freeze(copied)
}
