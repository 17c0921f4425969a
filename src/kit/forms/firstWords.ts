import { isSame } from '@/both/edits'
import { isRecord } from '@/both/frozen'

const MOST_SHOWN = 60

/** What somebody has written, and not chosen: a name, or several words. Ids, hours and stored choices are neither. */
const isWritten = (text: string, field: string) =>
  /^(name|title)$/.test(field) ? !!text.trim() : /\S\s+\S/.test(text)

/** By which people know again what they have typed since `before`. */
export const firstWords = (now: unknown, before: unknown, field = ''): string | undefined => {
  if (isSame(now, before)) return undefined
  if (typeof now === 'string') {
    if (!isWritten(now, field)) return undefined
    return now.length > MOST_SHOWN ? `${now.slice(0, MOST_SHOWN).trimEnd()}…` : now
  }
  if (!isRecord(now) && !Array.isArray(now)) return undefined
  const start = Object(before) as Record<string, unknown>
  const found = Object.entries(now).map(([key, part]) => firstWords(part, start[key], key))
  return found.find(Boolean)
}
