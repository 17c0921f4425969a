/**
 * Runs `work` with the storage. Returns undefined if the browser forbids storage, because even reading it throws then.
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

/** Shared by all windows of this browser. */
export const inBrowser = inStorage('localStorage')
/** For this tab alone. Survives a reload, but not the end of the tab. */
export const inTab = inStorage('sessionStorage')
