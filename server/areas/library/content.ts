import { isSame } from '@/both/edits'
import { storedNumber } from '@/both/storedNumber'
import { isRecord } from '@/both/frozen'
import { applyEdit } from '../../connection/edits'

export interface Fields {
  /** Texts, or lists of them, that come in one language at a time. */
  inLanguages?: readonly string[]
  /** Fields that only make sense together, as a video or pictures do: who changes one decides on all. */
  together?: readonly string[]
}
export type Content = { [field: string]: unknown }

/** The texts of one language take their place beside the others; the default stays when it speaks another one. */
const joinLanguages = (stored: unknown, { default: text, ...own }: Content) => {
  const before: Content = isRecord(stored) ? stored : { default: stored }
  const [language = ''] = Object.keys(own)
  const isItsOwn = before.default === undefined || isSame(before.default, before[language])
  return { ...before, ...own, default: isItsOwn ? text : before.default }
}

const isBlank = (value: unknown) =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)
/** Older items lack what a form shows as empty, and hold numbers as text: nobody has changed that meanwhile. */
const asRead = (stored: unknown, read: unknown) => {
  const isTheSame =
    typeof read === 'number' ? storedNumber(stored) === read : isBlank(stored) && isBlank(read)
  return isTheSame ? read : stored
}

/** Writes what was sent into an item. What is the same as at the `start` stays as others may have made it meanwhile. */
export function writeContent(
  item: Content,
  sent: Content,
  start: Content | undefined,
  { inLanguages = [], together = [] }: Fields,
) {
  const isChanged = (field: string) => !start || !isSame(start[field], sent[field])
  for (const field of inLanguages.filter(isChanged)) {
    item[field] = joinLanguages(item[field], sent[field] as Content)
  }
  if (together.some(isChanged)) for (const field of together) item[field] = sent[field]

  const written = new Set([...inLanguages, ...together])
  const others = (content: Content) =>
    Object.fromEntries(Object.entries(content).filter(([field]) => !written.has(field)))
  if (!start) return void Object.assign(item, others(sent))
  const read = others(start)
  for (const field of Object.keys(read)) item[field] = asRead(item[field], read[field])
  applyEdit(item, read, others(sent))
}
