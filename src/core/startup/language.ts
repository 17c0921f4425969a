/** Chooses the language of the page when the application starts. */
import { computed, watch } from 'vue'
import type { Language } from '@/both/contract/core'
import { accounts, callQuietly } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { user } from '@/core/whoAmI'
import { currentLanguage, switchLanguage } from '@/i18n'

export const isOffered = (code?: string | null) => settings.languages.some(([offered]) => offered === code)

/** The language in the page's address, for example `?lang=es` in a link from a mail. */
export const languageOfAddress = () =>
  [new URLSearchParams(location.search).get('lang') ?? undefined].find(isOffered)

/** The first of the browser's languages that the platform offers, or else English. */
export const languageOfBrowser = () =>
  navigator.languages.map(code => code.split('-')[0]).find(isOffered) ?? 'en'

/** Switches the language of the page. If the texts cannot be loaded, the current language stays. */
export const showLanguage = (language: string) =>
  switchLanguage(language).catch(error => console.error('The texts could not be loaded', error))

const languageOfAccount = computed(() => (accounts.userId.value ? user.value?.profile?.language : undefined))
/**
 * The account's language at the last visit. Used until the account has arrived, which can take long on a slow
 * connection.
 */
const lastLanguage = sessionKey<string>('userLang', { keep: 'account' })

/** Stores the page's language in the user's account, if the account has no language yet. */
export const keepLanguage = async () => {
  if (user.value && !user.value.profile?.language)
    await callQuietly('updateUserLanguage', currentLanguage.value as Language)
}

/**
 * Shows the account's language, and follows its changes. Visitors see the language in the address, or else the language
 * of their browser.
 */
export const startLanguage = () => {
  watch(languageOfAccount, language => {
    if (!language) return
    lastLanguage.set(language)
    void showLanguage(language)
  })
  const known = accounts.userId.value ? (languageOfAccount.value ?? lastLanguage.value) : languageOfAddress()
  return showLanguage(known ?? languageOfBrowser())
}
