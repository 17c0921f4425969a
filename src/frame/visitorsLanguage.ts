import { accounts } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { isOffered, languageOfAddress, languageOfBrowser, showLanguage } from '@/core/startup/language'

/** What a visitor reads holds from page to page, until the page is loaded anew or somebody signs out. */
const visitorsLanguage = sessionKey<string>('visitorsLanguage')

/** Resolves when its texts are there, or could not be loaded. */
export const chooseVisitorsLanguage = (code: string) => {
  visitorsLanguage.set(code)
  return showLanguage(code)
}

/** The one that the address asks for, else the last one read. */
export const languageOfVisitor = () => languageOfAddress() ?? visitorsLanguage.value

/** Who has read nothing here yet reads the browser's language. */
export const startVisitorsLanguage = () =>
  void chooseVisitorsLanguage(languageOfVisitor() ?? languageOfBrowser())

/** A business's own page: who has read nothing yet reads the language of the business. Members keep theirs. */
export const readInLanguageOf = (business?: string) => {
  const wanted = languageOfVisitor() ?? [business].find(isOffered)
  if (wanted && !accounts.userId.value) void chooseVisitorsLanguage(wanted)
}
