/** The longest time that a sign-in waits for the cookie, in ms. */
const LONGEST_WAIT = 5000

/**
 * Sets the cookie with which the server recognizes the user when the browser itself loads pictures and recordings.
 * Without a token, the cookie is deleted.
 */
export const setFileCookie = async (token?: string) => {
  const headers = token ? { Authorization: `Bearer ${token}` } : undefined
  try {
    await fetch('/reader', { method: 'POST', headers, signal: AbortSignal.timeout(LONGEST_WAIT) })
  } catch {
    // Ignores the error, because the next page load requests the cookie again.
  }
}
