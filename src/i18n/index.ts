/**
 * The texts of the page: `t('clients.table.NORESULTS')` returns a text in the current language. The texts of a language
 * are loaded from the server. Visitors first load only the texts of the pages before the sign-in, from `door/`, and
 * `loadAllTexts` loads all others.
 */
import { computed, nextTick, shallowReactive, shallowRef } from 'vue'
import { escapeMarkup } from '@/both/escapeMarkup'
import { fillIn, textAt, type Texts, type Values } from '@/both/texts'
import type { KeyAfter, TextKey } from './keys'

export type { KeyAfter, TextKey }

/** The language of the page. Every text depends on it, so that all texts are updated when it changes. */
const chosen = shallowRef('')
/** The language in which a mail is just being written: see `runInLanguage`. */
const mailLanguage = shallowRef<string>()
export const currentLanguage = computed(() => mailLanguage.value ?? chosen.value)

const texts = shallowReactive(new Map<string, Texts>())
const FALLBACK = 'en'

const find = (language: string, key: string) => textAt(texts.get(language), key)

/** For keys that are not known in advance, such as the code of an error. Returns undefined if there is no text. */
export const findText = (key: string) => find(currentLanguage.value, key) ?? find(FALLBACK, key)

/** Returns the text of a key in the current language. Values replace its placeholders, by name or in their order. */
export const t = (key: TextKey, values: Values = {}) => fillIn(findText(key) ?? key, values)

/** Only for `v-html`: the text can contain markup, and its values are escaped. */
export const tHtml = (key: TextKey, values: Values = {}) => fillIn(findText(key) ?? key, values, escapeMarkup)

/** Returns a function for keys with the same start: `textsAfter('clients.table')('NORESULTS')`. */
export const textsAfter =
  <Start extends string>(start: Start) =>
  (end: KeyAfter<Start>, values?: Values) =>
    t(`${start}.${end}` as TextKey, values)

export const addTexts = (language: string, added: Texts) => {
  texts.set(language, { ...texts.get(language), ...added })
}

const loaded = new Map<string, Promise<void>>()

/** Visitors first load the few texts of the pages before the sign-in, because these arrive sooner. */
let part: '' | 'door/' = ''
export const loadVisitorTextsFirst = () => {
  part = 'door/'
}

const loadTexts = async (language: string, address: string) => {
  const response = await fetch(address).catch(() => undefined)
  if (!response?.ok) throw new Error(`No texts at ${address}`)
  addTexts(language, await response.json())
}

const textsOf = async (language: string): Promise<void> => {
  const asked = part
  const address = `/texts/${asked}${encodeURIComponent(language)}.json`
  const loading = loaded.get(address) ?? loadTexts(language, address)
  loaded.set(address, loading)
  loading.catch(() => loaded.delete(address))
  await loading
  // `loadAllTexts` was called in the meantime: all texts are needed.
  if (asked !== part) await textsOf(language)
}

/** Loads all texts of the page, and resolves when they are there. */
export const loadAllTexts = async () => {
  part = ''
  if (chosen.value) await textsOf(chosen.value)
}

/**
 * Calls `write` while the page is in another language, and returns its result. Used for mails to clients. `write` can
 * also read texts from elements on the page, but must not wait for anything.
 */
export const runInLanguage = async <Result>(language: string, write: () => Result) => {
  await textsOf(language)
  mailLanguage.value = language
  try {
    // The page is updated twice, but the browser only paints it once it is in its own language again.
    await nextTick()
    return write()
  } finally {
    mailLanguage.value = undefined
  }
}

/** Changes the language of the page. Its texts have to be loaded already. */
export const setLanguage = (language: string) => {
  chosen.value = language
}

let [lastChoice, shownChoice] = [0, 0]

/** Loads the texts of a language, and shows them. If this fails, the page keeps the present language. */
export const switchLanguage = async (language: string) => {
  const choice = ++lastChoice
  await textsOf(language)
  // Skips this choice if a newer one is shown already. Newer choices that have failed do not count.
  if (choice < shownChoice) return
  shownChoice = choice
  document.documentElement.lang = language
  setLanguage(language)
}
