import type { FindOptions, Selector } from './types'

/** What `find` and `findOne` are called with. A text is an id. */
export type Question = [selector?: Selector | string, options?: FindOptions]

/** Only who names no selector means every document: an id that is not known yet finds nothing. */
export const selectorOf = (question: Question): Selector => {
  const [selector] = question
  if (typeof selector === 'string') return { _id: selector }
  return selector ?? (question.length ? { _id: { $in: [] } } : {})
}

/** Values that JSON would write like others. */
const marked = (value: unknown) => {
  if (value instanceof Date) return { $date: String(+value) }
  if (value instanceof RegExp) return { $regex: value.source, $options: value.flags }
  if (typeof value === 'number' && !Number.isFinite(value)) return { $number: String(value) }
  return value === undefined ? { $absent: 1 } : value
}

const written = new WeakMap<object, string>()
/** Most lists of fields are constants, and long: each is written down once for all who ask. */
const textOf = (fields: object) => {
  const text = written.get(fields) ?? JSON.stringify(fields)
  written.set(fields, text)
  return text
}

/** Equal questions have equal keys. */
export const questionKey = (question: unknown) =>
  JSON.stringify(question, function (this: Record<string, unknown>, name) {
    const value = this[name]
    return name === 'fields' && value instanceof Object ? textOf(value) : marked(value)
  })
