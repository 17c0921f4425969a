import { accounts, callQuietly } from '../connection'
import { settings } from '@/core/settings'
import { keepLanguage, startLanguage } from './language'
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

/** Once everything is loaded. */
export const start = async () => {
  window.addEventListener('keydown', guardEnterKey, { capture: true })
  // The browser's own translation rewrites the page under our hands.
  document.documentElement.translate = false
  accounts.onSignIn(() => {
    reportActivity(accounts.userId.value!)
    addPlayerId()
  })
  void startPhoneApp()
  await startLanguage()
  accounts.onSignIn(keepLanguage)
}
