import { computed, watch } from 'vue'
import type { Language } from '@/both/contract/core'
import { accounts, callQuietly } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { user } from '@/core/whoAmI'
import { currentLanguage, switchLanguage } from '@/i18n'

export const isOffered = (code?: string | null) => settings.languages.some(([offered]) => offered === code)

/** Mails and links to public pages name the language of their reader. */
export const languageOfAddress = () =>
  [new URLSearchParams(location.search).get('lang') ?? undefined].find(isOffered)

/** The first of the reader's languages that is offered, and English for everybody else. */
export const languageOfBrowser = () =>
  navigator.languages.map(code => code.split('-')[0]).find(isOffered) ?? 'en'

/** Without its texts the page stays in the language it had. */
export const showLanguage = (language: string) =>
  switchLanguage(language).catch(error => console.error('The texts could not be loaded', error))

const languageOfAccount = computed(() => (accounts.userId.value ? user.value?.profile?.language : undefined))
/** The account's at the last start, which a bad connection keeps from being at hand at once. */
const lastLanguage = sessionKey<string>('userLang', { keep: 'account' })

/** An account that others have opened has no language yet: it takes the one in which its owner has come in. */
export const keepLanguage = async () => {
  if (user.value && !user.value.profile?.language)
    await callQuietly('updateUserLanguage', currentLanguage.value as Language)
}

/** Whoever is signed in reads the language of the account, also once it is changed in another window. */
export const startLanguage = () => {
  watch(languageOfAccount, language => {
    if (!language) return
    lastLanguage.set(language)
    void showLanguage(language)
  })
  const known = accounts.userId.value ? (languageOfAccount.value ?? lastLanguage.value) : languageOfAddress()
  return showLanguage(known ?? languageOfBrowser())
}
