import { phoneApp } from './phoneApp'

let isWanted = false
let lock: WakeLockSentinel | undefined

/**
 * Asks the browser for a lock that keeps the screen on. The lock ends when the page is hidden, and some browsers allow
 * it only during a tap. So `requestLock` runs again when the page becomes visible, and on every tap.
 */
const requestLock = async () => {
  if (!isWanted || document.hidden || (lock && !lock.released)) return
  try {
    lock = await navigator.wakeLock?.request('screen')
    if (!isWanted) await lock?.release()
  } catch {
    // Ignores the error, because `requestLock` runs again on the next tap.
  }
}

/**
 * Keeps the screen on until `letSleep` is called. If this is not called in response to a tap, some browsers only keep
 * the screen on from the next tap on.
 */
export const stayAwake = () => {
  isWanted = true
  void phoneApp.keepAwake(true)
  void requestLock()
  document.addEventListener('visibilitychange', requestLock)
  document.addEventListener('pointerup', requestLock)
}

export const letSleep = () => {
  isWanted = false
  document.removeEventListener('visibilitychange', requestLock)
  document.removeEventListener('pointerup', requestLock)
  void phoneApp.keepAwake(false)
  lock?.release().catch(() => {})
}
