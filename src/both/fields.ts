/**
 * Every field by its name, also those that may be missing. Whatever lists what is stored of a document is of this type:
 * a field that the contract gets later cannot be forgotten there, and erased by the next change of another.
 */
export type Complete<T> = { [Field in keyof Required<T>]: T[Field] }

/** Without what is not there. */
export const present = <T extends object>(fields: T) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>
