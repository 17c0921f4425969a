import i18next from 'i18next'
import { computed, shallowRef } from 'vue'

/** The language on screen. Reading a text reads it, so a switch redraws every text. */
const current = shallowRef('')
export const currentLanguage = computed(() => current.value)

type Values = Readonly<Record<string, unknown>> | readonly unknown[]

void i18next.init({
  fallbackLng: 'en',
  initAsync: false,
  resources: {},
  returnEmptyString: false,
  // Text stays text: only `tHtml` gives markup, and escapes its values.
  interpolation: { escapeValue: false },
})

/** The text of a key in the current language, with its values put in by name or in order. */
export const t = (key: string, values?: Values): string => {
  void current.value
  return i18next.t(key, { ...values })
}

/** A text that may hold markup of its own; its values are escaped. For `v-html` only. */
export const tHtml = (key: string, values?: Values): string => {
  void current.value
  return i18next.t(key, { ...values, interpolation: { escapeValue: true } })
}

export const hasText = (key: string) => i18next.exists(key)

export const addTexts = (language: string, texts: object) => {
  i18next.addResourceBundle(language, 'translation', texts, true, true)
}

const loaded = new Map<string, Promise<void>>()

const loadTexts = async (language: string) => {
  const response = await fetch(`/texts/${encodeURIComponent(language)}.json`)
  if (!response.ok) throw new Error(`There are no texts in "${language}"`)
  addTexts(language, await response.json())
}

const textsOf = (language: string) => {
  const texts = loaded.get(language) ?? loadTexts(language)
  loaded.set(language, texts)
  texts.catch(() => loaded.delete(language))
  return texts
}

/** Shows texts that are at hand. */
export const setLanguage = (language: string) => {
  void i18next.changeLanguage(language)
  current.value = language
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
