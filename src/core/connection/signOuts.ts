import { storedSignIn } from '../session/storedSignIn'
import { server } from './server'

const KEY = 'signOuts'

// Also kept in memory, for browsers that forbid storage.
let tokens: readonly string[] = []

const read = () => {
  try {
    const stored = JSON.parse(localStorage.getItem(KEY) ?? '[]')
    if (Array.isArray(stored)) tokens = stored
  } catch {
    // The tokens in memory are left.
  }
  return tokens
}

const write = (left: readonly string[]) => {
  tokens = left
  try {
    if (left.length) localStorage.setItem(KEY, JSON.stringify(left))
    else localStorage.removeItem(KEY)
  } catch {
    // The tokens stay in memory.
  }
}

const end = async (token: string) => {
  await server.accounts.signOut(token)
  write(read().filter(other => other !== token))
}

/**
 * Ends a sign-in on the server. Without a connection, this happens later, so the token is stored until then. It is used
 * for nothing else.
 */
export const endSignIn = (token: string) => {
  write([...read(), token])
  return server.state.value === 'online' ? end(token) : undefined
}

/** Ends the sign-ins that the server was not told about. A user who has signed in since then stays signed in. */
export const finishSignOuts = async () => {
  const ended = await Promise.allSettled(read().map(end))
  if (ended.length && !storedSignIn()) await server.rememberReader()
}
