import { onScopeDispose } from 'vue'
import { useRoute } from 'vue-router'
import type { Language } from '@/both/contract/core'
import { sessionKey } from '@/core/session'
import { isOffered } from '@/core/startup/language'
import { chooseVisitorsLanguage } from '@/frame'

/** The language of the account that is being opened. */
export const languageCode = sessionKey<Language>('languageCode', { default: 'es' })

/** For the new account, and at once for the page. */
export const chooseLanguage = (code: Language) => {
  languageCode.set(code)
  chooseVisitorsLanguage(code)
}

/** The language that the page's address asks for. */
export const askedLanguage = () => {
  const { lang } = useRoute().query
  return typeof lang === 'string' && isOffered(lang) ? (lang as Language) : undefined
}

export const forgetLanguageWithPage = () => onScopeDispose(() => languageCode.clear())
