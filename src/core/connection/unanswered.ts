import type { ClientMessage, ServerMessage } from '@/both/messages'
import { storedSignIn } from '../session/storedSignIn'
import { Offline, refusedWith } from './errors'

/** Most breaks are over sooner, and who makes a call meanwhile need not hear of them. */
const SHORT_BREAK = 5000
/** A call over which the server breaks down each time is not sent for ever. */
const MOST_TRIES = 10

type Message = Extract<ClientMessage, { type: 'call' }>
interface Options {
  mostTries?: number
  signal?: AbortSignal
}
interface Call {
  readonly message: Message
  /** Whose call it is: whoever signs in next must not send it. */
  readonly userId?: string
  readonly mostTries: number
  tries: number
  isUnderway: boolean
  resolve(result: unknown): void
  reject(error: Error): void
}

/** The calls that wait for an answer: each is sent again, on every new connection, until one brings it. */
export class Unanswered {
  private readonly calls = new Map<string, Call>()
  private brokenSince?: number

  constructor(private readonly transmit: (message: Message) => void) {}

  /** Sent at once when the connection stands, or else as soon as it does. */
  add(message: Message, isConnected: boolean, { mostTries = MOST_TRIES, signal }: Options = {}) {
    return new Promise<unknown>((resolve, reject) => {
      signal?.throwIfAborted()
      const userId = storedSignIn()?.userId
      const call = { message, userId, mostTries, tries: 0, isUnderway: false, resolve, reject }
      this.calls.set(message.id, call)
      signal?.addEventListener('abort', () => this.giveUp(call, signal.reason), { once: true })
      if (isConnected) this.send(call)
    })
  }

  settle(answer: Extract<ServerMessage, { type: 'answered' | 'refused' }>) {
    const call = this.calls.get(answer.id)
    this.calls.delete(answer.id)
    if (answer.type === 'answered') call?.resolve(answer.result)
    else call?.reject(refusedWith(answer.error))
  }

  connected() {
    this.brokenSince = undefined
    for (const call of this.calls.values()) {
      if (call.userId && call.userId !== storedSignIn()?.userId) this.giveUp(call, new Offline())
      else if (!call.isUnderway) this.send(call)
    }
  }

  /** Also after each attempt to connect that has failed. */
  disconnected() {
    this.brokenSince ??= Date.now()
    const isLongBreak = Date.now() - this.brokenSince > SHORT_BREAK
    for (const call of this.calls.values()) {
      call.isUnderway = false
      if (call.tries === call.mostTries) this.giveUp(call, new Error(`No answer to ${call.message.name}`))
      else if (isLongBreak && !call.tries) this.giveUp(call, new Offline())
    }
  }

  private send(call: Call) {
    call.tries++
    call.isUnderway = true
    this.transmit(call.message)
  }

  private giveUp({ message, reject }: Call, error: Error) {
    this.calls.delete(message.id)
    reject(error)
  }
}
