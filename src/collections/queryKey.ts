/** Values that JSON would write like others. */
const marked = (value: unknown) => {
  if (value instanceof Date) return { $date: String(+value) }
  if (value instanceof RegExp) return { $regex: value.source, $options: value.flags }
  if (typeof value === 'number' && !Number.isFinite(value)) return { $number: String(value) }
  return value === undefined ? null : value
}

/** Equal questions have equal keys. */
export const keyOf = (question: unknown) =>
  JSON.stringify(question, function (this: Record<string, unknown>, name) {
    return marked(this[name])
  })
