import { isSame } from '@/both/edits'
import { isRecord } from '@/both/frozen'

const MOST_SHOWN = 60

/** Whether a user has typed the text: a name, or several words. Ids, times and selected options have no spaces. */
const isWritten = (text: string, field: string) =>
  /^(name|title)$/.test(field) ? !!text.trim() : /\S\s+\S/.test(text)

/**
 * Returns the first text in `now` that the user has typed and that `before` does not contain. Users recognize an
 * unsaved draft by this text. `field` is the name of the field with the value `now`.
 */
export const findTypedText = (now: unknown, before: unknown, field = ''): string | undefined => {
  if (isSame(now, before)) return undefined
  if (typeof now === 'string') {
    if (!isWritten(now, field)) return undefined
    return now.length > MOST_SHOWN ? `${now.slice(0, MOST_SHOWN).trimEnd()}…` : now
  }
  if (!isRecord(now) && !Array.isArray(now)) return undefined
  const start = Object(before) as Record<string, unknown>
  const found = Object.entries(now).map(([key, part]) => findTypedText(part, start[key], key))
  return found.find(Boolean)
}
