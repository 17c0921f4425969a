import { addTexts, setLanguage } from '.'
import type { Language } from '@/both/contract/core'

const files = import.meta.glob<Record<string, string>>(['./es/*.json', './en/*.json'], {
  eager: true,
  import: 'default',
})

/** Loads the texts of a language in a test, without a server. */
export const useTexts = (language: Language) => {
  for (const [path, texts] of Object.entries(files)) {
    const [, folder, name] = /\.\/(\w+)\/(.+)\.json/.exec(path)!
    addTexts(folder!, { [name!]: texts })
  }
  setLanguage(language)
}
