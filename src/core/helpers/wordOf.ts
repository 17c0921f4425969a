import { t, type TextKey } from '@/i18n'

/** Returns a function that translates stored codes. It returns undefined for a code that is not in the table. */
export const wordOf = (keys: Readonly<Record<string, TextKey>>) => (code?: string | null) => {
  const key = code && Object.hasOwn(keys, code) ? keys[code] : undefined
  return key && t(key)
}
