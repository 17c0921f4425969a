/**
 * Signs in and out. The browser stores the user's id with a token (`storedSignIn`). On every new connection, the page
 * sends the token to the server, which confirms or refuses the sign-in. Until then, the page already works with the
 * stored user id. If another window of the browser signs in or out, this window does the same.
 */
import { shallowRef, watchEffect } from 'vue'
import { Users } from '@/collections'
import { enterAccount, leaveAccount } from '../session'
import { onSignInElsewhere, storedSignIn, storeSignIn, type SignedIn } from '../session/storedSignIn'
import { retryRefused } from './runningSubscriptions'
import { Refused } from './errors'
import { server } from './server'
import { endSignIn, finishSignOuts } from './signOuts'
import { subscribeForever } from './subscribe'

type Hook = () => unknown
/**
 * `forcedOutUserId` is the user's id if the server or another window has signed the user out. Undefined if the user has
 * signed out in this window.
 */
type SignOutHook = (forcedOutUserId?: string) => unknown

const userId = shallowRef(storedSignIn()?.userId)
/** Whether the server has confirmed the sign-in, and the user's document has arrived. */
let isConfirmed = false
const signInHooks = new Set<Hook>()
const signOutHooks = new Set<SignOutHook>()

let settleResumed = () => {}
const resumed = new Promise<void>(resolve => (settleResumed = resolve))

const runHook = async (hook: Hook) => {
  try {
    await hook()
  } catch (error) {
    console.error('A function that runs after a sign-in or sign-out has failed', error)
  }
}

const ownAccount = subscribeForever('ownUser')
const ownAccountArrived = (id: string) =>
  new Promise<void>(resolve => {
    const stop = watchEffect(() => {
      if (!ownAccount.error && !Users.findOne(id)) return
      resolve()
      queueMicrotask(() => stop())
    })
  })

const leave = (isByUser = false) => {
  const { value: id } = userId
  if (!id) return
  userId.value = undefined
  isConfirmed = false
  leaveAccount()
  for (const hook of signOutHooks) void runHook(() => hook(isByUser ? undefined : id))
}

const enter = async (signedIn: SignedIn) => {
  const isNew = userId.value !== signedIn.userId
  if (isNew) leave()
  storeSignIn(signedIn)
  if (isConfirmed) return
  const { userId: id, token } = signedIn
  const reader = server.setFileCookie(token)
  // Only a new sign-in waits for the cookie that gives access to files. After a reload, the browser still has the
  // cookie.
  await Promise.all([enterAccount(id), ownAccountArrived(id), isNew && reader])
  // During the wait, a reconnection may have completed the same sign-in, or the user may have signed out.
  if (isConfirmed || storedSignIn()?.userId !== signedIn.userId) return
  userId.value = signedIn.userId
  isConfirmed = true
  retryRefused()
  signInHooks.forEach(runHook)
}

const resume = async (token: string) => {
  try {
    await enter(await server.accounts.resume(token))
  } catch (error) {
    // If the error is not `Refused`, the connection was lost. `onConnected` calls `resume` again on the next
    // connection.
    if (!(error instanceof Refused)) return
    const { wait } = error.more
    if (wait) return void setTimeout(() => resume(token), wait * 1000)
    if (storedSignIn()?.token === token) storeSignIn(undefined)
    leave()
  }
  settleResumed()
}

const onConnected = () => {
  retryRefused()
  void finishSignOuts()
  const stored = storedSignIn()
  if (stored) void resume(stored.token)
  else settleResumed()
}

export const connect = () => {
  onSignInElsewhere(signedIn => {
    if (signedIn?.userId === userId.value) return
    if (signedIn && server.state.value === 'online') void resume(signedIn.token)
    else leave()
  })
  if (!storedSignIn()) settleResumed()
  server.connect(onConnected)
}

export const accounts = {
  /**
   * The id of the signed-in user. If the browser has stored a sign-in, the id is set before the server has confirmed
   * the sign-in.
   */
  userId,
  /**
   * Resolves when the server has confirmed or refused the stored sign-in, or immediately if there is no stored sign-in.
   */
  resumed,
  async signIn(email: string, password: string) {
    await enter(await server.accounts.signIn(email, password))
  },
  /**
   * Signs the user out on this page first, and then on the server. Without a connection, the server is informed later
   * (see `endSignIn`).
   */
  async signOut() {
    const signedIn = storedSignIn()
    storeSignIn(undefined)
    leave(true)
    void server.setFileCookie()
    try {
      if (signedIn) await endSignIn(signedIn.token)
    } catch (error) {
      if (error instanceof Refused) throw error
    }
  },
  /** Registers a function that runs after every sign-in, and immediately if the user is already signed in. */
  onSignIn(hook: Hook) {
    signInHooks.add(hook)
    if (isConfirmed) void runHook(hook)
  },
  onSignOut(hook: SignOutHook) {
    signOutHooks.add(hook)
  },
}
