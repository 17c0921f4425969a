/**
 * Runs a function when the browser is idle. On iPhones, which do not report when they are idle, runs the function after
 * 1.5 seconds.
 */
export const whenIdle = (run: () => void) => {
  if ('requestIdleCallback' in window) requestIdleCallback(run, { timeout: 5000 })
  else setTimeout(run, 1500)
}
