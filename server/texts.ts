/**
 * Reads the texts of `src/i18n` on the server. `serverText` returns the texts that only the server uses, such as mails,
 * and `textIn` those that the page uses, too.
 */
import { readFileSync } from 'node:fs'
import type { Language } from '@/both/contract/core'
import { datesIn, type Dated } from '@/both/dateForms'
import { fillIn, textAt, type Texts, type Values } from '@/both/texts'
import type { ServerTexts, TextKey } from '@/i18n/keys'

const loadedFiles = new Map<string, Texts>()

const textsIn = (language: Language, file: string) => {
  const name = `${language}/${file}.json`
  const texts =
    loadedFiles.get(name) ?? JSON.parse(readFileSync(new URL(`../src/i18n/${name}`, import.meta.url), 'utf8'))
  loadedFiles.set(name, texts)
  return texts
}

/**
 * Returns a text of the page in all languages, as one string. Searches use it, because users search for the words that
 * they see on the screen.
 */
export const textInAny = (key: TextKey, values?: Values) =>
  (['es', 'en'] as const).map(language => textIn(language, key, values)).join(' ')

/** Returns a text of the page in one language. For content that the server creates on behalf of a user. */
export const textIn = (language: Language, key: TextKey, values: Values = {}) => {
  const [file] = key.split('.') as [string]
  return fillIn(textAt({ [file]: textsIn(language, file) }, key) ?? key, values)
}

type Files = keyof ServerTexts
/**
 * The key of a text in the folder `server` of `src/i18n/es` and `src/i18n/en`, such as "accounts.newPassword". The
 * value is a single text, or all texts of a mail.
 */
export type ServerKey = { [File in Files]: `${File}.${keyof ServerTexts[File] & string}` }[Files]
type ServerText<Key extends ServerKey> = {
  [File in Files]: Key extends `${File}.${infer Name extends keyof ServerTexts[File] & string}`
    ? ServerTexts[File][Name]
    : never
}[Files]

export type LetterKey = {
  [Key in ServerKey]: ServerText<Key> extends { subject: string } ? Key : never
}[ServerKey]

/** The values of the placeholders in a text. A value can be different in each language. */
export type ServerValues = Readonly<
  Record<string, string | number | boolean | undefined | Record<Language, string>>
>

export const inEachLanguage = <Part>(write: (language: Language) => Part): Record<Language, Part> => ({
  es: write('es'),
  en: write('en'),
})

/** Returns a date for a sentence in a mail: "sábado, 2 ene 2027". */
export const dateInText = (date: Dated, timeZone?: string) =>
  inEachLanguage(language => datesIn(language, timeZone).dayInText(date))

const PART = /\{\{([#^])(\w+)([=>]1)?\}\}(.*?)\{\{\/\2\}\}/g

/**
 * Keeps or removes the conditional parts of a text. `{{#end}}until {{end}}{{/end}}` appears if `end` has a value,
 * `{{^end}}…{{/end}}` if it has none. For numbers, `{{#left=1}}…{{/left}}` appears for exactly one, and
 * `{{#left>1}}…{{/left}}` for more.
 */
const chooseParts = (text: string, values: Record<string, unknown>) =>
  text.replace(PART, (_, sign, name, amount, part) => {
    const value = values[name]
    const isMet = amount === '=1' ? value === 1 : amount === '>1' ? Number(value) > 1 : !!value
    return isMet === (sign === '#') ? part : ''
  })

const fillAll = (texts: unknown, values: Record<string, unknown>): unknown => {
  if (typeof texts === 'string') return fillIn(chooseParts(texts, values), values)
  if (Array.isArray(texts)) return texts.map(text => fillAll(text, values))
  return Object.fromEntries(
    Object.entries(texts as Texts).map(([name, text]) => [name, fillAll(text, values)]),
  )
}

/** Returns a text that only the server uses, or the texts of a mail, in all languages. */
export const serverText = <Key extends ServerKey>(key: Key, values: ServerValues = {}) => {
  const [file, name] = key.split('.') as [string, string]
  return inEachLanguage(language => {
    const valuesInLanguage = Object.entries(values).map(([of, value]) => [
      of,
      typeof value === 'object' ? value[language] : value,
    ])
    return fillAll(
      textsIn(language, `server/${file}`)[name],
      Object.fromEntries(valuesInLanguage),
    ) as ServerText<Key>
  })
}
