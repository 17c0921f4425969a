/** A browser that forbids storage throws at the mere mention of it, and gives nothing. */
const inStorage =
  (which: 'localStorage' | 'sessionStorage') =>
  <T>(work: (storage: Storage) => T) => {
    try {
      return work(window[which])
    } catch {
      return undefined
    }
  }

/** Of this browser, for all its windows. */
export const inBrowser = inStorage('localStorage')
/** Of this tab: outlives a reload, and nothing else. */
export const inTab = inStorage('sessionStorage')
