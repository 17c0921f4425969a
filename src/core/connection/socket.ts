import { watch } from 'vue'
import type { ServerMessage } from '@/both/messages'
import type { SignedIn } from '../session/storedSignIn'
import type { Receiver, ServerAdapter } from './adapter'
import { NoAnswer, Offline, Refused } from './errors'
import { Line } from './line'

interface Answer {
  resolve(result: unknown): void
  reject(error: Error): void
}

/** The server behind one WebSocket. */
export const socketServer = (address: string): Omit<ServerAdapter, 'upload'> => {
  const answers = new Map<number, Answer>()
  const subscriptions = new Map<number, { name: string; args: unknown[]; receiver: Receiver }>()
  let lastId = 0
  let greet = () => {}

  const start = (id: number) => {
    const { name, args, receiver } = subscriptions.get(id)!
    receiver.restarted()
    line.send({ type: 'subscribe', id, name, args })
  }

  const settle = (message: Extract<ServerMessage, { type: 'answered' | 'refused' }>) => {
    const answer = answers.get(message.id)
    answers.delete(message.id)
    if (message.type === 'answered') answer?.resolve(message.result)
    else answer?.reject(new Refused(message.error.code, message.error.reason))
  }

  const received = (message: ServerMessage) => {
    if (message.type === 'pong') return
    if (message.type === 'answered' || message.type === 'refused') return settle(message)
    const receiver = subscriptions.get(message.subscription)?.receiver
    if (message.type === 'documents') receiver?.changed(message)
    else if (message.type === 'counts') receiver?.counted(message.counts)
    else if (message.type === 'ready') receiver?.ready()
    else {
      subscriptions.delete(message.subscription)
      receiver?.ended(new Refused(message.error.code, message.error.reason))
    }
  }

  const line = new Line(address, {
    opened() {
      greet()
      for (const id of subscriptions.keys()) start(id)
    },
    received,
    closed() {
      const unanswered = [...answers.values()]
      answers.clear()
      for (const { reject } of unanswered) reject(new NoAnswer())
    },
  })

  const firstAttempt = new Promise<void>(resolve => {
    watch(line.state, () => resolve(), { once: true, flush: 'sync' })
  })

  const send = (name: string, args: unknown[], seed?: string) =>
    new Promise<unknown>((resolve, reject) => {
      const id = ++lastId
      line.send({ type: 'call', id, name, args, seed })
      answers.set(id, { resolve, reject })
    })

  const call = async (name: string, args: unknown[], seed?: string) => {
    if (line.state.value === 'connecting') await firstAttempt
    if (line.state.value !== 'online') throw new Offline()
    return send(name, args, seed)
  }

  return {
    state: line.state,
    connect(greeting) {
      greet = greeting
      line.check()
      window.addEventListener('online', () => line.check())
      document.addEventListener('visibilitychange', () => {
        if (document.visibilityState === 'visible') line.check()
      })
    },
    reconnect: () => line.check(),
    call,
    subscribe(name, args, receiver) {
      const id = ++lastId
      subscriptions.set(id, { name, args, receiver })
      if (line.state.value === 'online') start(id)
      return () => {
        if (subscriptions.delete(id) && line.state.value === 'online') line.send({ type: 'unsubscribe', id })
      }
    },
    accounts: {
      signIn: (email, password) => call('signIn', [email, password]) as Promise<SignedIn>,
      // Belongs to the greeting, and so does not wait for the others.
      resume: token => send('resumeSignIn', [token]) as Promise<SignedIn>,
      signOut: () => call('signOut', []) as Promise<void>,
    },
  }
}
