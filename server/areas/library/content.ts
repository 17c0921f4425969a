/**
 * Writes edits into the items of a library. `start` is the content as it was when the user began to edit the item. Only
 * fields that differ between `start` and the sent content are written, so that changes by other users are kept. Older
 * items are stored in other formats, for example with numbers as text. These differences are ignored.
 */
import { isSame } from '@/both/edits'
import { storedNumber } from '@/both/storedNumber'
import { isRecord } from '@/both/frozen'
import { applyChange, applyEdit } from '../../connection/edits'

export interface Fields {
  /** Fields with texts in several languages. An edit contains the texts of one language. */
  inLanguages?: readonly string[]
  /**
   * Fields that only make sense together, such as a video and pictures. An edit of one of them replaces all of them.
   */
  together?: readonly string[]
  /** Fields that are calculated from the fields in `together`. */
  derived?: readonly string[]
}
export type Content = { [field: string]: unknown }

const isBlank = (value: unknown) =>
  value === undefined ||
  value === null ||
  value === false ||
  value === '' ||
  (Array.isArray(value) && !value.length)
/**
 * Whether a stored value equals the value that the editor has loaded (`read`). Older items may lack empty fields, and
 * store numbers as text.
 */
const isSameAsLoaded = (stored: unknown, read: unknown): boolean => {
  if (typeof read === 'number') return storedNumber(stored) === read
  if (typeof read === 'string' && typeof stored === 'string') return stored.trim() === read.trim()
  if (Array.isArray(read) && Array.isArray(stored))
    return stored.length === read.length && read.every((member, at) => isSameAsLoaded(stored[at], member))
  if (isRecord(read) && isRecord(stored))
    return Object.keys(read).every(field => isSameAsLoaded(stored[field], read[field]))
  return isSame(stored, read) || (isBlank(stored) && isBlank(read))
}
/** Returns the new value of a field. Throws if another user has changed the field after the page loaded `start`. */
const mergeField = (stored: unknown, start: unknown, sent: unknown) =>
  applyChange(isSameAsLoaded(stored, start) ? start : stored, start, sent)

const textsOf = (stored: unknown): Content => (isRecord(stored) ? stored : { default: stored })
const textIn = (texts: Content, language: string) => texts[language] ?? texts.default
const languageOf = ({ default: _, ...own }: Content) => Object.keys(own)[0] ?? ''

/** Counts the fields in `start` that have the same value in `item`. */
export const countSameFields = (item: Content, start: Content, { inLanguages = [] }: Fields) =>
  Object.keys(start).filter(field => {
    if (!inLanguages.includes(field)) return isSameAsLoaded(item[field], start[field])
    const read = start[field] as Content
    return isSameAsLoaded(textIn(textsOf(item[field]), languageOf(read)), textIn(read, languageOf(read)))
  }).length

/**
 * Adds the sent text, which is in one language, to the stored texts in other languages. The sent text also becomes the
 * default text if the former default was in the same language.
 */
const mergeLanguages = (stored: unknown, sent: Content, start: Content = {}) => {
  const [before, language] = [textsOf(stored), languageOf(sent)]
  const merged = mergeField(textIn(before, language), start[language], sent.default)
  const isDefaultLanguage = before.default === undefined || isSame(before.default, before[language])
  return {
    ...before,
    ...(language && { [language]: merged }),
    default: isDefaultLanguage ? merged : before.default,
  }
}

/** Writes an edit into an item. Fields that are the same in `start` and `sent` keep their stored value. */
export function writeContent(
  item: Content,
  sent: Content,
  start: Content | undefined,
  { inLanguages = [], together = [], derived = [] }: Fields,
) {
  const isChanged = (field: string) => !start || !isSame(start[field], sent[field])
  for (const field of inLanguages.filter(isChanged)) {
    item[field] = mergeLanguages(item[field], sent[field] as Content, start?.[field] as Content)
  }
  if (together.some(isChanged)) {
    for (const field of together) item[field] = mergeField(item[field], start?.[field], sent[field])
    for (const field of derived) item[field] = sent[field]
  }

  const written = new Set([...inLanguages, ...together, ...derived])
  const others = (content: Content) =>
    Object.fromEntries(Object.entries(content).filter(([field]) => !written.has(field)))
  if (!start) return void Object.assign(item, others(sent))
  const read = others(start)
  // Converts values from older formats. Otherwise, `applyEdit` would treat them as changes by another user.
  for (const field of Object.keys(read))
    if (isSameAsLoaded(item[field], read[field])) item[field] = read[field]
  applyEdit(item, read, others(sent))
}
