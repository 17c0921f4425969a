/** Fields that never leave the server, however deep in a document or a result they stand. */
const SECRET_FIELDS = new Set(['accessToken', 'refreshToken'])

/** The value without its secrets. What holds none is given back as it is. */
export function withoutSecrets<T>(value: T): T {
  if (value === null || typeof value !== 'object' || value instanceof Date) return value
  if (Array.isArray(value)) {
    const items = value.map(withoutSecrets)
    return items.some((item, index) => item !== value[index]) ? (items as T) : value
  }
  const fields = Object.entries(value)
  const open = fields.map(([name, field]) => [
    name,
    SECRET_FIELDS.has(name) ? undefined : withoutSecrets(field),
  ])
  return open.some(([, field], index) => field !== fields[index]![1]) ? Object.fromEntries(open) : value
}
