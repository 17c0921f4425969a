import { accounts, callQuietly } from '../connection'
import { settings } from '@/core/settings'
import { keepLanguage, startLanguage } from './language'
import { addPlayerId, startPhoneApp } from './pushDevice'

/** Prevents the Enter key from submitting the form in a field for web addresses. */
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

/**
 * Prepares the page: its language, the phone app, and what happens after a sign-in. `main.ts` calls this function once,
 * before the first screen is shown. Resolves when the texts are loaded, or loading has failed.
 */
export const start = async () => {
  window.addEventListener('keydown', guardEnterKey, { capture: true })
  // The browser's own translation would change the page's elements, which Vue then cannot update.
  document.documentElement.translate = false
  accounts.onSignIn(() => {
    reportActivity(accounts.userId.value!)
    addPlayerId()
  })
  void startPhoneApp()
  await startLanguage()
  accounts.onSignIn(keepLanguage)
}
