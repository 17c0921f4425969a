import { isSame } from '@/both/edits'
import { storedNumber } from '@/both/storedNumber'
import { isRecord } from '@/both/frozen'
import { applyChange, applyEdit } from '../../connection/edits'

export interface Fields {
  /** Texts, or lists of them, that come in one language at a time. */
  inLanguages?: readonly string[]
  /** Fields that only make sense together, as a video or pictures do: who changes one decides on all. */
  together?: readonly string[]
  /** Fields that follow from those, and say nothing of their own. */
  derived?: readonly string[]
}
export type Content = { [field: string]: unknown }

const isBlank = (value: unknown) =>
  value === undefined ||
  value === null ||
  value === false ||
  value === '' ||
  (Array.isArray(value) && !value.length)
/** Older items lack what a form shows as empty, and hold numbers as text: nobody has changed that meanwhile. */
const isAsRead = (stored: unknown, read: unknown): boolean => {
  if (typeof read === 'number') return storedNumber(stored) === read
  if (typeof read === 'string' && typeof stored === 'string') return stored.trim() === read.trim()
  if (Array.isArray(read) && Array.isArray(stored))
    return stored.length === read.length && read.every((member, at) => isAsRead(stored[at], member))
  if (isRecord(read) && isRecord(stored))
    return Object.keys(read).every(field => isAsRead(stored[field], read[field]))
  return isSame(stored, read) || (isBlank(stored) && isBlank(read))
}
/** What is to be stored of one field, unless somebody else has changed the same since the `start`. */
const settle = (stored: unknown, start: unknown, sent: unknown) =>
  applyChange(isAsRead(stored, start) ? start : stored, start, sent)

const textsOf = (stored: unknown): Content => (isRecord(stored) ? stored : { default: stored })
const textIn = (texts: Content, language: string) => texts[language] ?? texts.default
const languageOf = ({ default: _, ...own }: Content) => Object.keys(own)[0] ?? ''

/** How many fields an edit began with as they stand in this version. */
export const likeness = (item: Content, start: Content, { inLanguages = [] }: Fields) =>
  Object.keys(start).filter(field => {
    if (!inLanguages.includes(field)) return isAsRead(item[field], start[field])
    const read = start[field] as Content
    return isAsRead(textIn(textsOf(item[field]), languageOf(read)), textIn(read, languageOf(read)))
  }).length

/** The texts of one language take their place beside the others; the default stays when it speaks another one. */
const joinLanguages = (stored: unknown, sent: Content, start: Content = {}) => {
  const [before, language] = [textsOf(stored), languageOf(sent)]
  const joined = settle(textIn(before, language), start[language], sent.default)
  const isItsOwn = before.default === undefined || isSame(before.default, before[language])
  return { ...before, ...(language && { [language]: joined }), default: isItsOwn ? joined : before.default }
}

/** Writes what was sent into an item. What is the same as at the `start` stays as others may have made it meanwhile. */
export function writeContent(
  item: Content,
  sent: Content,
  start: Content | undefined,
  { inLanguages = [], together = [], derived = [] }: Fields,
) {
  const isChanged = (field: string) => !start || !isSame(start[field], sent[field])
  for (const field of inLanguages.filter(isChanged)) {
    item[field] = joinLanguages(item[field], sent[field] as Content, start?.[field] as Content)
  }
  if (together.some(isChanged)) {
    for (const field of together) item[field] = settle(item[field], start?.[field], sent[field])
    for (const field of derived) item[field] = sent[field]
  }

  const written = new Set([...inLanguages, ...together, ...derived])
  const others = (content: Content) =>
    Object.fromEntries(Object.entries(content).filter(([field]) => !written.has(field)))
  if (!start) return void Object.assign(item, others(sent))
  const read = others(start)
  for (const field of Object.keys(read)) if (isAsRead(item[field], read[field])) item[field] = read[field]
  applyEdit(item, read, others(sent))
}
