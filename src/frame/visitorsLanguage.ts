import { accounts } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { switchLanguage } from '@/i18n'

/** What a visitor reads holds from page to page, until the page is loaded anew or somebody signs out. */
const visitorsLanguage = sessionKey<string>('visitorsLanguage')

export const isOffered = (code?: string | null) => settings.languages.some(([offered]) => offered === code)

/** Resolves when its texts are there, or could not be loaded. */
export const chooseVisitorsLanguage = (code: string) => {
  visitorsLanguage.set(code)
  return switchLanguage(code).catch(error => console.error('The texts could not be loaded', error))
}

/** The one that the address asks for, else the last one read, else the browser's. */
export const startVisitorsLanguage = () => {
  const asked = new URLSearchParams(location.search).get('lang')
  const [browserLanguage] = navigator.language.split('-')
  void chooseVisitorsLanguage([asked, visitorsLanguage.value, browserLanguage].find(isOffered) ?? 'es')
}

/** A business's own page: what the address asks for, else the language of the business. Members keep theirs. */
export const readInLanguageOf = (business?: string) => {
  const asked = new URLSearchParams(location.search).get('lang')
  const wanted = [asked, visitorsLanguage.value, business].find(isOffered)
  if (wanted && !accounts.userId.value) void chooseVisitorsLanguage(wanted)
}
