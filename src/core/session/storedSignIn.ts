/** The sign-in that the browser stores, so that the user is still signed in after a reload. */
import { inBrowser } from './browserStorage'

export interface SignedIn {
  userId: string
  token: string
}

const KEY = 'signIn'

const parse = (text: string | null): SignedIn | undefined => {
  try {
    const { userId, token } = JSON.parse(text ?? 'null') ?? {}
    return typeof userId === 'string' && typeof token === 'string' ? { userId, token } : undefined
  } catch {
    return undefined
  }
}

// The sign-in is also kept in memory. In a browser that forbids storage, it lasts until the page is closed.
let current = inBrowser(storage => parse(storage.getItem(KEY)))

export const storedSignIn = () => current

export const storeSignIn = (signedIn: SignedIn | undefined) => {
  current = signedIn
  inBrowser(storage => (signedIn ? storage.setItem(KEY, JSON.stringify(signedIn)) : storage.removeItem(KEY)))
}

/** Calls the listener when another window of this browser has signed in or out. */
export const onSignInElsewhere = (listener: (signedIn: SignedIn | undefined) => void) =>
  window.addEventListener('storage', event => {
    if (event.key !== KEY && event.key !== null) return
    current = parse(event.newValue)
    listener(current)
  })
