import { t, type TextKey } from '@/i18n'

/** Texts of stored codes. A code that the table does not hold has none. */
export const wordOf = (keys: Readonly<Record<string, TextKey>>) => (code?: string | null) => {
  const key = code && Object.hasOwn(keys, code) ? keys[code] : undefined
  return key && t(key)
}
