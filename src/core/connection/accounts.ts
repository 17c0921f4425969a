import { shallowRef, watchEffect } from 'vue'
import { Users } from '@/collections'
import { enterAccount, leaveAccount } from '../session'
import { onSignInElsewhere, storedSignIn, storeSignIn, type SignedIn } from '../session/storedSignIn'
import { retryRefused } from './delivery'
import { Refused } from './errors'
import { server } from './server'
import { endSignIn, finishSignOuts } from './signOuts'
import { subscribeForever } from './subscribe'

type Hook = () => unknown
/** With the id of whoever was signed out by another window or the server, and not from here. */
type SignOutHook = (thrownOut?: string) => unknown

const userId = shallowRef(storedSignIn()?.userId)
/** Whether the server has confirmed it, and the account's documents are at hand. */
let confirmed = false
const signInHooks = new Set<Hook>()
const signOutHooks = new Set<SignOutHook>()

let settleResumed = () => {}
const resumed = new Promise<void>(resolve => (settleResumed = resolve))

const run = async (hook: Hook) => {
  try {
    await hook()
  } catch (error) {
    console.error('Something failed after a sign-in or sign-out', error)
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

const leave = (isWanted = false) => {
  const { value: id } = userId
  if (!id) return
  userId.value = undefined
  confirmed = false
  leaveAccount()
  for (const hook of signOutHooks) void run(() => hook(isWanted ? undefined : id))
}

const enter = async (signedIn: SignedIn) => {
  const isNew = userId.value !== signedIn.userId
  if (isNew) leave()
  storeSignIn(signedIn)
  if (confirmed) return
  const { userId: id, token } = signedIn
  const reader = server.rememberReader(token)
  // Whoever comes back is known to the browser's own requests since the sign-in.
  await Promise.all([enterAccount(id), ownAccountArrived(id), isNew && reader])
  // Meanwhile a reconnection may have completed the same sign-in, or a sign-out has ended it.
  if (confirmed || storedSignIn()?.userId !== signedIn.userId) return
  userId.value = signedIn.userId
  confirmed = true
  retryRefused()
  signInHooks.forEach(run)
}

const resume = async (token: string) => {
  try {
    await enter(await server.accounts.resume(token))
  } catch (error) {
    // A lost connection is no refusal: the next one tries again.
    if (!(error instanceof Refused)) return
    const { wait } = error.more
    if (wait) return void setTimeout(() => resume(token), wait * 1000)
    if (storedSignIn()?.token === token) storeSignIn(undefined)
    leave()
  }
  settleResumed()
}

const greet = () => {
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
  server.connect(greet)
}

export const accounts = {
  /** From the start on, when a sign-in was stored; `resumed` tells whether the server has accepted it. */
  userId,
  resumed,
  async signIn(email: string, password: string) {
    await enter(await server.accounts.signIn(email, password))
  },
  /** Works without a connection, too. The screens end before the server takes their data away. */
  async signOut() {
    const signedIn = storedSignIn()
    storeSignIn(undefined)
    leave(true)
    void server.rememberReader()
    try {
      if (signedIn) await endSignIn(signedIn.token)
    } catch (error) {
      if (error instanceof Refused) throw error
    }
  },
  /** Runs after every completed sign-in, also one that has completed before this was asked. */
  onSignIn(hook: Hook) {
    signInHooks.add(hook)
    if (confirmed) void run(hook)
  },
  onSignOut(hook: SignOutHook) {
    signOutHooks.add(hook)
  },
}
