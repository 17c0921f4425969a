import { readFileSync } from 'node:fs'
import type { Language } from '@/both/contract/core'
import { fillIn, textAt, type Texts, type Values } from '@/both/texts'
import type { TextKey } from '@/i18n/keys'

const known = new Map<string, Texts>()

const textsIn = (language: Language, file: string) => {
  const name = `${language}/${file}.json`
  const texts =
    known.get(name) ?? JSON.parse(readFileSync(new URL(`../src/i18n/${name}`, import.meta.url), 'utf8'))
  known.set(name, texts)
  return texts
}

/** Where people look for a word that they have read, in whichever language. */
export const textInAny = (key: TextKey, values?: Values) =>
  (['es', 'en'] as const).map(language => textIn(language, key, values)).join(' ')

/** One of the page's texts, where the server writes in somebody's name. */
export const textIn = (language: Language, key: TextKey, values: Values = {}) => {
  const [file] = key.split('.') as [string]
  return fillIn(textAt({ [file]: textsIn(language, file) }, key) ?? key, values)
}
