/**
 * `encode` and `decode` convert values to text and back, for the connection and the database. JSON cannot express
 * dates, infinite numbers, NaN, and undefined entries of lists: each of them becomes an object with one reserved key,
 * such as `$date`. If a value itself is an object with such a key, it is put into `$plain`. Undefined fields of objects
 * are left out.
 */

const isReserved = (value: object) => {
  const keys = Object.keys(value)
  return keys.length === 1 && /^\$(date|number|absent|plain)$/.test(keys[0]!)
}

const toJsonValue = (value: unknown): unknown => {
  if (value === undefined) return { $absent: 1 }
  if (typeof value === 'number' && !Number.isFinite(value)) return { $number: String(value) }
  if (value === null || typeof value !== 'object') return value
  if (value instanceof Date) return { $date: Number.isNaN(value.getTime()) ? null : value.getTime() }
  if (Array.isArray(value)) return Array.from(value, toJsonValue)
  const fields: Record<string, unknown> = {}
  for (const [key, field] of Object.entries(value)) if (field !== undefined) fields[key] = toJsonValue(field)
  return isReserved(value) ? { $plain: fields } : fields
}

const fieldsFromJson = (value: object) => {
  const fields: Record<string, unknown> = {}
  for (const [key, field] of Object.entries(value)) {
    // Assigning this key would change the prototype of the object.
    if (key !== '__proto__') fields[key] = fromJsonValue(field)
  }
  return fields
}

const fromJsonValue = (value: unknown): unknown => {
  if (value === null || typeof value !== 'object') return value
  if (Array.isArray(value)) return value.map(fromJsonValue)
  if (isReserved(value)) {
    const reserved = value as { $date?: number | null; $number?: string; $plain?: object }
    if ('$date' in reserved) return new Date(reserved.$date ?? NaN)
    if ('$number' in reserved) return Number(reserved.$number)
    if ('$plain' in reserved) return fieldsFromJson(reserved.$plain ?? {})
    return undefined
  }
  return fieldsFromJson(value)
}

export const encode = (value: unknown) => JSON.stringify(toJsonValue(value))
export const decode = (text: string) => fromJsonValue(JSON.parse(text))
