import { momentLang } from '@/core/helpers/dateTime'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { switchLanguage } from '@/i18n'
import { userLang } from '@/core/userLang'

/** True while a language switch of the start or of a sign-in loads its texts. */
export const showLoadingIndicator = sessionKey<boolean>('showLoadingIndicator')

export const getUserLanguage = (language?: string) => (language === 'en' ? 'en' : 'es')

export const isOffered = (code?: string | null) => settings.languages.some(([offered]) => offered === code)

/** Mails and links to public pages name the language of their reader. */
export const languageOfAddress = () =>
  [new URLSearchParams(location.search).get('lang') ?? undefined].find(isOffered)

const switchTexts = async (language: string) => {
  showLoadingIndicator.set(true)
  // A language without texts leaves the page in the one it had.
  await switchLanguage(language).catch(error => console.error('The texts could not be loaded', error))
  showLoadingIndicator.set(false)
}

/** Until a profile is at hand, which a bad connection delays, the page needs words all the same. */
export const startLanguage = (language = getUserLanguage()) => switchTexts(language)

/** From the sign-in on, the language of the user's profile rules texts and date names. */
export const followProfileLanguage = async (language: string | undefined) => {
  if (!language) return
  userLang.set(language)
  momentLang(language)
  await switchTexts(language)
}
