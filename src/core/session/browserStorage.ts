/**
 * Runs `work` with the storage. Returns undefined if the browser forbids storage: reading `window.localStorage` then
 * throws.
 */
const inStorage =
  (which: 'localStorage' | 'sessionStorage') =>
  <T>(work: (storage: Storage) => T) => {
    try {
      return work(window[which])
    } catch {
      return undefined
    }
  }

/** Uses the storage that all windows of this browser share. */
export const inBrowser = inStorage('localStorage')
/** Uses the storage of this tab. It survives a reload, and is deleted when the tab is closed. */
export const inTab = inStorage('sessionStorage')
