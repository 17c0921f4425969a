/** The language of pages for visitors, who have no account in which a language is stored. */
import { accounts } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { isOffered, languageOfAddress, languageOfBrowser, showLanguage } from '@/core/startup/language'

/** The language of the last page that the visitor has read. Lost when the page is reloaded or a user signs out. */
const visitorsLanguage = sessionKey<string>('visitorsLanguage')

/** Changes the language of the page. Also resolves if the texts could not be loaded. */
export const chooseVisitorsLanguage = (code: string) => {
  visitorsLanguage.set(code)
  return showLanguage(code)
}

/** The language in the address, or else the language of the last page that the visitor has read. */
export const languageOfVisitor = () => languageOfAddress() ?? visitorsLanguage.value

/**
 * Shows the page in the visitor's language, or in the browser's language if the visitor has read no page yet. Signed-in
 * users keep their own language.
 */
export const startVisitorsLanguage = () => {
  if (!accounts.userId.value) void chooseVisitorsLanguage(languageOfVisitor() ?? languageOfBrowser())
}

/**
 * Shows the public page of a business in the visitor's language, or in the language `business` if the visitor has read
 * no page yet. Signed-in users keep their own language.
 */
export const showInLanguageOfBusiness = (business?: string) => {
  const wanted = languageOfVisitor() ?? [business].find(isOffered)
  if (wanted && !accounts.userId.value) void chooseVisitorsLanguage(wanted)
}
