import { randomId } from '@/both/ids'
import type { ServerMessage } from '@/both/messages'
import type { SignedIn } from '../session/storedSignIn'
import type { CallOptions, Receiver, ServerAdapter } from './adapter'
import { refusedWith } from './errors'
import { ReconnectingSocket } from './reconnectingSocket'
import { PendingCalls } from './pendingCalls'

/**
 * Sends calls and subscriptions over one WebSocket, and passes on the answers of the server. On every new connection,
 * starts all subscriptions again, and repeats the calls that have no answer yet.
 */
export const socketServer = (address: string): Omit<ServerAdapter, 'upload' | 'setFileCookie'> => {
  const subscriptions = new Map<number, { name: string; args: unknown[]; receiver: Receiver }>()
  let lastId = 0
  let onConnected = () => {}

  const start = (id: number, before?: Receiver) => {
    const { name, args, receiver } = subscriptions.get(id)!
    const [after] = [...subscriptions].find(([, other]) => other.receiver === before) ?? []
    receiver.restarted()
    line.send({ type: 'subscribe', id, name, args, after })
  }

  const received = (message: ServerMessage) => {
    if (message.type === 'pong') return
    if (message.type === 'answered' || message.type === 'refused') return calls.settle(message)
    const receiver = subscriptions.get(message.subscription)?.receiver
    if (message.type === 'documents') receiver?.changed(message)
    else if (message.type === 'continued') receiver?.continued()
    else if (message.type === 'counts') receiver?.counted(message.counts)
    else if (message.type === 'ready') receiver?.ready()
    else {
      subscriptions.delete(message.subscription)
      receiver?.ended(refusedWith(message.error))
    }
  }

  const line = new ReconnectingSocket(address, {
    opened() {
      onConnected()
      for (const id of subscriptions.keys()) start(id)
      calls.connected()
    },
    received,
    closed: () => calls.disconnected(),
  })
  const calls = new PendingCalls(message => line.send(message))

  const call = (name: string, args: unknown[], id = randomId(), options: CallOptions = {}) => {
    const { fromOutbox, seen, signal } = options
    const message = { type: 'call', id, name, args, fromOutbox, seen } as const
    const answer = calls.add(message, line.state.value === 'online', { signal })
    if (line.state.value === 'offline') line.check()
    return answer
  }
  /** Makes a call that concerns only the current connection, and is not repeated on the next one. */
  const callOnce = (name: string, args: unknown[]) =>
    calls.add({ type: 'call', id: randomId(), name, args }, true, { mostTries: 1 })

  return {
    state: line.state,
    connect(listener) {
      onConnected = listener
      line.check()
      window.addEventListener('online', () => line.onNetworkBack())
      window.addEventListener('offline', () => line.onNetworkLost())
      document.addEventListener('visibilitychange', () => {
        if (document.visibilityState === 'visible') line.check()
      })
    },
    reconnect: () => line.check(),
    call,
    subscribe(name, args, receiver, before) {
      const id = ++lastId
      subscriptions.set(id, { name, args, receiver })
      if (line.state.value === 'online') start(id, before)
      return () => {
        if (subscriptions.delete(id) && line.state.value === 'online') line.send({ type: 'unsubscribe', id })
      }
    },
    accounts: {
      signIn: (email, password) => call('signIn', [email, password]) as Promise<SignedIn>,
      resume: token => callOnce('resumeSignIn', [token]) as Promise<SignedIn>,
      signOut: token => callOnce('signOut', [token]) as Promise<void>,
    },
  }
}
