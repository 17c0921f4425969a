import type { Language } from '@/both/contract/core'
import { wordIn } from '@/both/defaultWords'
import { currentLanguage } from '@/i18n'

/** One value per language code, and one for the languages that have none. */
type ByLanguage<T = string> = { readonly default?: T } & { readonly [language: string]: T | undefined }

const isAbsent = (value: unknown) => value === undefined || value === null
const entryOf = <T>(value: ByLanguage<T>) => {
  const own = value[currentLanguage.value]
  return isAbsent(own) ? value.default : own
}

export const getLang = () => currentLanguage.value || undefined

/** A stored word that the system has chosen, in the reader's language; what people have written stays. */
export const inOwnWords = (stored = '') => wordIn(currentLanguage.value as Language, stored)

/** The value in the reader's language, else the default one; a plain text stays as it is. */
export const selectByLang = <T = string>(value: T | ByLanguage<T> | null | undefined): T | undefined => {
  if (isAbsent(value)) return undefined
  const isRecord = typeof value === 'object' && !Array.isArray(value)
  return isRecord ? (entryOf(value as ByLanguage<T>) ?? undefined) : (value as T)
}

/** The name of a session type. Here an empty text counts as missing. */
export const getSessionTypeName = (name: ByLanguage | string | null | undefined) => {
  if (isAbsent(name) || typeof name === 'string') return undefined
  return name![currentLanguage.value] || name!.default
}
