import { isPlainObject } from './selector'

/** A file is no record of fields, though it is an object: it stays the file that it is. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  isPlainObject(value) && !(value instanceof Blob)

/** Documents are shared by all screens, so nobody may change one in place. */
export const freeze = <T>(value: T): T => {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value
  for (const member of Object.values(value)) freeze(member)
  return Object.freeze(value)
}

/** For values that somebody else goes on changing, such as the model of a form. */
export const copy = <T>(value: T): T => {
  if (value instanceof Date) return new Date(value) as T
  if (Array.isArray(value)) return value.map(copy) as T
  if (!isRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, copy(field)])) as T
}
