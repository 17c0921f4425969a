/** So long a sign-in waits for it on a bad line. */
const LONGEST_WAIT = 5000

/**
 * Pictures and recordings are asked for by the browser itself, which the server then knows by a cookie: the token makes
 * it, and without one it goes.
 */
export const rememberReader = async (token?: string) => {
  const headers = token ? { Authorization: `Bearer ${token}` } : undefined
  try {
    await fetch('/reader', { method: 'POST', headers, signal: AbortSignal.timeout(LONGEST_WAIT) })
  } catch {
    // The next start of the page tries again.
  }
}
