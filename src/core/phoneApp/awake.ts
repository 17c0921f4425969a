import { phoneApp } from './phoneApp'

let isWanted = false
let lock: WakeLockSentinel | undefined

/**
 * Asks the browser for a lock that keeps the screen on. The lock ends when the page is hidden, and some browsers allow
 * it only during a tap. So `ask` runs again when the page becomes visible, and on every tap.
 */
const ask = async () => {
  if (!isWanted || document.hidden || (lock && !lock.released)) return
  try {
    lock = await navigator.wakeLock?.request('screen')
    if (!isWanted) await lock?.release()
  } catch {
    // The next tap tries again.
  }
}

/** Keeps the screen on until `letSleep`. Call it during a tap. */
export const stayAwake = () => {
  isWanted = true
  void phoneApp.keepAwake(true)
  void ask()
  document.addEventListener('visibilitychange', ask)
  document.addEventListener('pointerup', ask)
}

export const letSleep = () => {
  isWanted = false
  document.removeEventListener('visibilitychange', ask)
  document.removeEventListener('pointerup', ask)
  void phoneApp.keepAwake(false)
  lock?.release().catch(() => {})
}
