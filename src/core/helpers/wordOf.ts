import { t, type TextKey } from '@/i18n'

/** Returns a function that translates stored codes by the table `keys`, and returns undefined for other codes. */
export const wordOf = (keys: Readonly<Record<string, TextKey>>) => (code?: string | null) => {
  const key = code && Object.hasOwn(keys, code) ? keys[code] : undefined
  return key && t(key)
}
