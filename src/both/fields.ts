/**
 * Requires every field of T, even if its value is undefined. Use it where code lists the fields to store: the compiler
 * then reports a new field that is missing there, and that the next save would delete.
 */
export type Complete<T> = { [Field in keyof Required<T>]: T[Field] }

export const removeUndefined = <T extends object>(fields: T) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>
