/** Finds out whether the phone app is too old. `UpdateBanner.vue` then asks the user to update it. */
import { showError } from '@/kit/messages'
import { callQuietly, Offline } from '@/core/connection'
import { sessionKey } from '@/core/session'
import { settings } from '@/core/settings'
import { business } from '@/core/whoAmI'
import { isApple, phoneApp } from '@/core/phoneApp'
import { storesOf } from '@/core/phoneApp/stores'

/** Whether the phone app is older than the newest version. */
export const needUpdate = sessionKey('needUpdate', { default: false })

/** Compares each part of the version as a number: 3.0.0 is newer than 2.10.0. */
export const isOlder = (version: string, than: string) => {
  const [parts, others] = [version, than].map(text => text.split('.').map(Number)) as [number[], number[]]
  const at = others.findIndex((other, index) => other !== (parts[index] ?? 0))
  return at >= 0 && (parts[at] ?? 0) < others[at]!
}

export const checkVersion = async () => {
  if (!phoneApp.isPresent) return
  try {
    needUpdate.set(isOlder(settings.appVersion, await callQuietly('checkVersion')))
  } catch (error) {
    // Without a connection, the next screen that calls this function asks again.
    if (!(error instanceof Offline)) showError(error)
  }
}

/** The address of the newest app in this device's store. */
export const linkToStores = () => storesOf(business.value)[isApple() ? 'ios' : 'android']
