import { isSame } from '@/both/edits'
import { isRecord } from '@/both/frozen'

const MAX_LENGTH = 60

/**
 * Whether a user has typed the text. True for names, and for several words: ids, times and selected options have no
 * spaces.
 */
const isTyped = (text: string, field: string) =>
  /^(name|title)$/.test(field) ? !!text.trim() : /\S\s+\S/.test(text)

/**
 * Returns the first text in `now` that the user has typed and that `before` does not contain. Users recognize an
 * unsaved draft by this text. `field` is the name of the field with the value `now`.
 */
export const findTypedText = (now: unknown, before: unknown, field = ''): string | undefined => {
  if (isSame(now, before)) return undefined
  if (typeof now === 'string') {
    if (!isTyped(now, field)) return undefined
    return now.length > MAX_LENGTH ? `${now.slice(0, MAX_LENGTH).trimEnd()}…` : now
  }
  if (!isRecord(now) && !Array.isArray(now)) return undefined
  const start = Object(before) as Record<string, unknown>
  const typedTexts = Object.entries(now).map(([key, part]) => findTypedText(part, start[key], key))
  return typedTexts.find(Boolean)
}
