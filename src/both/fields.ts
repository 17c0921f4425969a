/**
 * Requires every field of T, even if its value is undefined. Use this type where code lists all fields of a document to
 * save them. The compiler then reports a forgotten field, which would otherwise be deleted from the document.
 */
export type Complete<T> = { [Field in keyof Required<T>]: T[Field] }

export const removeUndefined = <T extends object>(fields: T) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>
