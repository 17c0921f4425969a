/** Runs something when the page has nothing better to do; iPhones do not say when that is. */
export const whenIdle = (run: () => void) => {
  if ('requestIdleCallback' in window) requestIdleCallback(run, { timeout: 5000 })
  else setTimeout(run, 1500)
}
