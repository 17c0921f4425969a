import { accounts } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { isOffered, languageOfAddress, languageOfBrowser, showLanguage } from '@/core/startup/language'

/** The language that a visitor reads. Kept until the page is reloaded or a user signs out. */
const visitorsLanguage = sessionKey<string>('visitorsLanguage')

/** Resolves once the texts are loaded, or could not be loaded. */
export const chooseVisitorsLanguage = (code: string) => {
  visitorsLanguage.set(code)
  return showLanguage(code)
}

/** The language in the address, or else the last one that the visitor has read. */
export const languageOfVisitor = () => languageOfAddress() ?? visitorsLanguage.value

/** Starts with the browser's language if the visitor has read nothing yet. */
export const startVisitorsLanguage = () =>
  void chooseVisitorsLanguage(languageOfVisitor() ?? languageOfBrowser())

/**
 * For the public page of a business: starts with the language of the business if the visitor has read nothing yet.
 * Signed-in users keep their own language.
 */
export const readInLanguageOf = (business?: string) => {
  const wanted = languageOfVisitor() ?? [business].find(isOffered)
  if (wanted && !accounts.userId.value) void chooseVisitorsLanguage(wanted)
}
