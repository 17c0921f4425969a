import { accounts, callQuietly } from '../connection'
import { settings } from '@/core/settings'
import { keepLanguage, startLanguage } from './language'
import { addPlayerId, startPhoneApp } from './pushDevice'

/** Keeps the Enter key in a field for web addresses from submitting the form. */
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
 * Called once by `main.ts`, before the first screen is shown. Waits until the texts are loaded, or could not be loaded.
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
