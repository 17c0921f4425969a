import { accounts, callQuietly } from '../connection'
import { settings } from '@/core/settings'
import { user } from '@/core/whoAmI'
import { userLang } from '@/core/userLang'
import { followProfileLanguage, languageOfAddress, startLanguage } from './language'
import { addPlayerId, startPhoneApp } from './pushDevice'

/** Enter in a web-address input never submits the form around it. */
const guardEnterKey = (event: KeyboardEvent) => {
  const isAddress = event.target instanceof HTMLInputElement && event.target.type === 'url'
  if (event.key !== 'Enter' || !isAddress) return
  event.preventDefault()
  event.stopPropagation()
}

const reportActivity = (userId: string) => {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  const offset = new Date().getTimezoneOffset()
  callQuietly(
    'registerActivityInApp',
    userId,
    navigator.userAgent,
    `${settings.appVersion}_7`,
    timeZone,
    offset,
  ).catch(() => {})
}

/** Before anything is drawn. */
export const prepare = () => {
  userLang.clear()
  window.addEventListener('keydown', guardEnterKey, { capture: true })
}

/** Once everything is loaded. Who is still signed in reads the language of the last run at first. */
export const start = async (lastLanguage?: string) => {
  // The browser's own translation rewrites the page under our hands.
  document.documentElement.translate = false
  accounts.onSignIn(async () => {
    reportActivity(accounts.userId.value!)
    addPlayerId()
    await followProfileLanguage(user.value?.profile?.language)
  })
  void startPhoneApp()
  await startLanguage(accounts.userId.value ? lastLanguage : languageOfAddress())
}
