import { phoneApp } from './phoneApp'

let isWanted = false
let lock: WakeLockSentinel | undefined

/** A browser takes it back whenever the page is out of sight, and some grant it only within a tap. */
const ask = async () => {
  if (!isWanted || document.hidden || (lock && !lock.released)) return
  try {
    lock = await navigator.wakeLock?.request('screen')
    if (!isWanted) await lock?.release()
  } catch {
    // The next tap asks again.
  }
}

/** Keeps the screen on until `letSleep`; to be called within a tap. */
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
