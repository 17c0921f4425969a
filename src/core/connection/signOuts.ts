import { storedSignIn } from '../session/storedSignIn'
import { server } from './server'

const KEY = 'signOuts'

// Held here as well, for browsers that forbid storage.
let tokens: readonly string[] = []

const read = () => {
  try {
    const stored = JSON.parse(localStorage.getItem(KEY) ?? '[]')
    if (Array.isArray(stored)) tokens = stored
  } catch {
    // What this page knows by itself is left.
  }
  return tokens
}

const write = (left: readonly string[]) => {
  tokens = left
  try {
    if (left.length) localStorage.setItem(KEY, JSON.stringify(left))
    else localStorage.removeItem(KEY)
  } catch {
    // As above.
  }
}

const end = async (token: string) => {
  await server.accounts.signOut(token)
  write(read().filter(other => other !== token))
}

/** Keeps the token until the server has ended its sign-in, and for nothing else: the line may be down. */
export const endSignIn = (token: string) => {
  write([...read(), token])
  return server.state.value === 'online' ? end(token) : undefined
}

/** What was ended while there was no line. Whoever has signed in since then stays so. */
export const finishSignOuts = async () => {
  const ended = await Promise.allSettled(read().map(end))
  if (ended.length && !storedSignIn()) await server.rememberReader()
}
