/**
 * The texts of the page. `t('clients.table.NORESULTS')` returns a text in the current language. The page loads the
 * texts of a language from the server. Visitors first load only the texts for the pages before the sign-in, from
 * `/texts/door/`, and `loadAllTexts` loads all others.
 */
import { computed, nextTick, shallowReactive, shallowRef } from 'vue'
import { escapeMarkup } from '@/both/escapeMarkup'
import { fillIn, textAt, type Texts, type Values } from '@/both/texts'
import type { KeyAfter, TextKey } from './keys'

export type { KeyAfter, TextKey }

/** The language that the user has chosen. All texts depend on it, so that they are updated when it changes. */
const chosenLanguage = shallowRef('')
/** The language of a mail. Replaces the chosen language while `runInLanguage` writes the mail. */
const mailLanguage = shallowRef<string>()
export const currentLanguage = computed(() => mailLanguage.value ?? chosenLanguage.value)

const texts = shallowReactive(new Map<string, Texts>())
const FALLBACK = 'en'

const find = (language: string, key: string) => textAt(texts.get(language), key)

/**
 * Returns a text by a key that is not known in advance, such as the code of an error. Returns undefined if there is no
 * text.
 */
export const findText = (key: string) => find(currentLanguage.value, key) ?? find(FALLBACK, key)

/** Returns the text of a key in the current language. Values replace its placeholders, by name or in their order. */
export const t = (key: TextKey, values: Values = {}) => fillIn(findText(key) ?? key, values)

/** Like `t`, but for `v-html`: the text can contain HTML, and the values are escaped. */
export const tHtml = (key: TextKey, values: Values = {}) => fillIn(findText(key) ?? key, values, escapeMarkup)

/** Returns a function for keys with the same start: `textsAfter('clients.table')('NORESULTS')`. */
export const textsAfter =
  <Start extends string>(start: Start) =>
  (end: KeyAfter<Start>, values?: Values) =>
    t(`${start}.${end}` as TextKey, values)

export const addTexts = (language: string, added: Texts) => {
  texts.set(language, { ...texts.get(language), ...added })
}

/** The requests for texts, by address. Failed requests are removed. */
const requests = new Map<string, Promise<void>>()

/**
 * The folder on the server from which texts are loaded. "door/" has only the few texts of the pages before the sign-in,
 * which arrive sooner.
 */
let folder: '' | 'door/' = ''
export const loadVisitorTextsFirst = () => {
  folder = 'door/'
}

const loadTexts = async (language: string, address: string) => {
  const response = await fetch(address).catch(() => undefined)
  if (!response?.ok) throw new Error(`Could not load texts from ${address}`)
  addTexts(language, await response.json())
}

const ensureTexts = async (language: string): Promise<void> => {
  const requestedFolder = folder
  const address = `/texts/${requestedFolder}${encodeURIComponent(language)}.json`
  const loading = requests.get(address) ?? loadTexts(language, address)
  requests.set(address, loading)
  loading.catch(() => requests.delete(address))
  await loading
  // If `loadAllTexts` was called while the texts were loading, all texts are needed now.
  if (requestedFolder !== folder) await ensureTexts(language)
}

/** Loads all texts in the current language. Resolves when they have arrived. */
export const loadAllTexts = async () => {
  folder = ''
  if (chosenLanguage.value) await ensureTexts(chosenLanguage.value)
}

/**
 * Switches the page to another language, calls `write`, and switches back. Returns the result of `write`. Used for
 * mails to clients, whose text may come from elements on the page. `write` must be synchronous.
 */
export const runInLanguage = async <Result>(language: string, write: () => Result) => {
  await ensureTexts(language)
  mailLanguage.value = language
  try {
    // Waits until the page is rendered in the other language. The browser does not paint the page before it is back in
    // its own language.
    await nextTick()
    return write()
  } finally {
    mailLanguage.value = undefined
  }
}

/** Changes the language of the page. The texts of the language have to be loaded already. */
export const setLanguage = (language: string) => {
  chosenLanguage.value = language
}

let [lastChoice, shownChoice] = [0, 0]

/**
 * Loads the texts of a language, and then changes the language of the page. If loading fails, the page keeps its
 * language.
 */
export const switchLanguage = async (language: string) => {
  const choice = ++lastChoice
  await ensureTexts(language)
  // Does nothing if the page already shows a language that the user has chosen later.
  if (choice < shownChoice) return
  shownChoice = choice
  document.documentElement.lang = language
  setLanguage(language)
}
