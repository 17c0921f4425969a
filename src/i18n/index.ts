import { computed, nextTick, shallowReactive, shallowRef } from 'vue'
import { escapeMarkup } from '@/both/escapeMarkup'
import { fillIn, textAt, type Texts, type Values } from '@/both/texts'
import type { KeyAfter, TextKey } from './keys'

export type { KeyAfter, TextKey }

/** The language on screen. Reading a text reads it, so a switch redraws every text. */
const chosen = shallowRef('')
/** For a moment, that of somebody who is written to. */
const borrowed = shallowRef<string>()
export const currentLanguage = computed(() => borrowed.value ?? chosen.value)

const texts = shallowReactive(new Map<string, Texts>())
const FALLBACK = 'en'

const find = (language: string, key: string) => textAt(texts.get(language), key)

/** For keys that nobody can know beforehand, such as the code of a refusal: there may be no text. */
export const findText = (key: string) => find(currentLanguage.value, key) ?? find(FALLBACK, key)

/** The text of a key in the current language, with its values put in by name or in order. */
export const t = (key: TextKey, values: Values = {}) => fillIn(findText(key) ?? key, values)

/** A text that may hold markup of its own; its values are escaped. For `v-html` only. */
export const tHtml = (key: TextKey, values: Values = {}) => fillIn(findText(key) ?? key, values, escapeMarkup)

/** Gives the texts of one group by the end of their keys. */
export const textsAfter =
  <Start extends string>(start: Start) =>
  (end: KeyAfter<Start>, values?: Values) =>
    t(`${start}.${end}` as TextKey, values)

export const addTexts = (language: string, added: Texts) => {
  texts.set(language, { ...texts.get(language), ...added })
}

const loaded = new Map<string, Promise<void>>()

/** Whoever stands before the door reads little: those texts are there sooner, and the others follow. */
let part: '' | 'door/' = ''
export const startAtDoor = () => {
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
  // Somebody has gone inside meanwhile.
  if (asked !== part) await textsOf(language)
}

/** Resolves when all texts are at hand that the page can ask for. */
export const goInside = async () => {
  part = ''
  if (chosen.value) await textsOf(chosen.value)
}

/** What `write` gives at once, in the language of whoever it is for: also what stands in the page by then. */
export const writtenIn = async <Result>(language: string, write: () => Result) => {
  await textsOf(language)
  borrowed.value = language
  try {
    // The page is drawn anew twice, and shown only once it speaks its own language again.
    await nextTick()
    return write()
  } finally {
    borrowed.value = undefined
  }
}

/** Shows texts that are at hand. */
export const setLanguage = (language: string) => {
  chosen.value = language
}

let [lastChoice, shownChoice] = [0, 0]

/** Loads a language's texts once and puts them on screen. When that fails, the page keeps the texts it has. */
export const switchLanguage = async (language: string) => {
  const choice = ++lastChoice
  await textsOf(language)
  // Only a newer choice that has succeeded counts: one that fails must not take this one's texts away.
  if (choice < shownChoice) return
  shownChoice = choice
  document.documentElement.lang = language
  setLanguage(language)
}
