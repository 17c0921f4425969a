/**
 * Ends sign-ins on the server. If the user signs out without a connection, the token of the sign-in is stored, and the
 * next connection ends the sign-in. `accounts.ts` uses this.
 */
import { storedSignIn } from '../session/storedSignIn'
import { server } from './server'

const KEY = 'signOuts'

/** The tokens of sign-ins that must still be ended. Kept in memory, too, for browsers that forbid storage. */
let tokens: readonly string[] = []

const read = () => {
  try {
    const stored = JSON.parse(localStorage.getItem(KEY) ?? '[]')
    if (Array.isArray(stored)) tokens = stored
  } catch {
    // The browser forbids storage. The tokens in memory are used.
  }
  return tokens
}

const write = (left: readonly string[]) => {
  tokens = left
  try {
    if (left.length) localStorage.setItem(KEY, JSON.stringify(left))
    else localStorage.removeItem(KEY)
  } catch {
    // The browser forbids storage. The tokens are only kept in memory.
  }
}

const end = async (token: string) => {
  await server.accounts.signOut(token)
  write(read().filter(other => other !== token))
}

/** Ends the sign-in with this token now, or on the next connection. */
export const endSignIn = (token: string) => {
  write([...read(), token])
  return server.state.value === 'online' ? end(token) : undefined
}

/** Ends the sign-ins of users who have signed out while offline. The current sign-in stays. */
export const finishSignOuts = async () => {
  const results = await Promise.allSettled(read().map(end))
  if (results.length && !storedSignIn()) await server.setFileCookie()
}
