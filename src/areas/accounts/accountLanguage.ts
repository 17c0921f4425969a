import { onScopeDispose } from 'vue'
import { useRoute } from 'vue-router'
import type { Language } from '@/both/contract/core'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { switchLanguage } from '@/i18n'

/** The language of the account that is being opened. */
export const languageCode = sessionKey<Language>('languageCode', { default: 'es' })

export const languageText = (code: string) => settings.languages.find(([offered]) => offered === code)?.[1]

/** For the new account, and at once for the page. */
export const chooseLanguage = (code: Language) => {
  languageCode.set(code)
  switchLanguage(code).catch(error => console.error('The texts could not be loaded', error))
}

/** The language that the page's address asks for. */
export const askedLanguage = () => {
  const { lang } = useRoute().query
  return typeof lang === 'string' && languageText(lang) ? (lang as Language) : undefined
}

export const forgetLanguageWithPage = () => onScopeDispose(() => languageCode.clear())
