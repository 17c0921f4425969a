import type { Language } from '@/both/contract/core'
import { wordIn } from '@/both/defaultWords'
import { currentLanguage } from '@/i18n'

/** A value for each language code, and a default for all other languages. */
type ByLanguage<T = string> = { readonly default?: T } & { readonly [language: string]: T | undefined }

const isAbsent = (value: unknown) => value === undefined || value === null
const entryOf = <T>(value: ByLanguage<T>) => {
  const own = value[currentLanguage.value]
  return isAbsent(own) ? value.default : own
}

export const getLang = () => currentLanguage.value || undefined

/** Translates a stored default text. Texts that users have written are returned unchanged. */
export const translateStoredWord = (stored = '') => wordIn(currentLanguage.value as Language, stored)

/** The value in the user's language, or else the default value. Returns a plain text as it is. */
export const selectByLang = <T = string>(value: T | ByLanguage<T> | null | undefined): T | undefined => {
  if (isAbsent(value)) return undefined
  const isRecord = typeof value === 'object' && !Array.isArray(value)
  return isRecord ? (entryOf(value as ByLanguage<T>) ?? undefined) : (value as T)
}

/** The name of a session type. Unlike in `selectByLang`, an empty name counts as missing. */
export const getSessionTypeName = (name: ByLanguage | string | null | undefined) => {
  if (isAbsent(name) || typeof name === 'string') return undefined
  return name![currentLanguage.value] || name!.default
}
