/** Runs a function when the browser is idle. iPhones do not report that, so it runs after 1.5 seconds there. */
export const whenIdle = (run: () => void) => {
  if ('requestIdleCallback' in window) requestIdleCallback(run, { timeout: 5000 })
  else setTimeout(run, 1500)
}
