import type { FindOptions, Selector } from './types'

/** The arguments of `find` and `findOne`. If the selector is a text, it is an id. */
export type FindArguments = [selector?: Selector | string, options?: FindOptions]

/**
 * Returns the selector from the arguments of `find`. Without any argument, the selector matches all documents. If the
 * first argument is undefined, such as an id that is not loaded yet, the selector matches no document.
 */
export const selectorOf = (question: FindArguments): Selector => {
  const [selector] = question
  if (typeof selector === 'string') return { _id: selector }
  return selector ?? (question.length ? { _id: { $in: [] } } : {})
}

/** Replaces values that JSON cannot distinguish from others, such as a date and its text. */
const toJsonValue = (value: unknown) => {
  if (value instanceof Date) return { $date: String(+value) }
  if (value instanceof RegExp) return { $regex: value.source, $options: value.flags }
  if (typeof value === 'number' && !Number.isFinite(value)) return { $number: String(value) }
  return value === undefined ? { $absent: 1 } : value
}

const jsonOfFields = new WeakMap<object, string>()
/** Converts requested fields to JSON. Caches the texts, because most of these objects are long constants. */
const fieldsToJson = (fields: object) => {
  const text = jsonOfFields.get(fields) ?? JSON.stringify(fields)
  jsonOfFields.set(fields, text)
  return text
}

/** Returns a text that is the same for equal arguments of `find`, so that equal queries can share a result. */
export const queryKey = (question: unknown) =>
  JSON.stringify(question, function (this: Record<string, unknown>, name) {
    const value = this[name]
    return name === 'fields' && value instanceof Object ? fieldsToJson(value) : toJsonValue(value)
  })
