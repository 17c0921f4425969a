/**
 * The calls that have no answer yet, for `socket.ts`. They are sent again on every new connection. The server
 * recognizes a repeated call by its id, and runs it only once.
 */
import type { ClientMessage, ServerMessage } from '@/both/messages'
import { storedSignIn } from '../session/storedSignIn'
import { Offline, refusedWith } from './errors'

/**
 * In ms. During a shorter interruption, all calls wait for the connection. After a longer interruption, calls that were
 * never sent are rejected.
 */
const SHORT_BREAK = 5000
/** The maximum number of times that a call is sent. The call itself may be the reason why the connection breaks. */
const MOST_TRIES = 10

type Message = Extract<ClientMessage, { type: 'call' }>
interface Options {
  mostTries?: number
  signal?: AbortSignal
}
interface Call {
  readonly message: Message
  /** The user who has made the call. If another user signs in, the call is not sent any more. */
  readonly userId?: string
  readonly mostTries: number
  tries: number
  isSent: boolean
  resolve(result: unknown): void
  reject(error: Error): void
}

export class PendingCalls {
  private readonly calls = new Map<string, Call>()
  private disconnectedSince?: number

  constructor(private readonly transmit: (message: Message) => void) {}

  /** Sends the call now, or on the next connection, and returns its answer. */
  add(message: Message, isConnected: boolean, { mostTries = MOST_TRIES, signal }: Options = {}) {
    return new Promise<unknown>((resolve, reject) => {
      signal?.throwIfAborted()
      const userId = storedSignIn()?.userId
      const call = { message, userId, mostTries, tries: 0, isSent: false, resolve, reject }
      this.calls.set(message.id, call)
      signal?.addEventListener('abort', () => this.rejectCall(call, signal.reason), { once: true })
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
    this.disconnectedSince = undefined
    for (const call of this.calls.values()) {
      if (call.userId && call.userId !== storedSignIn()?.userId) this.rejectCall(call, new Offline())
      else if (!call.isSent) this.send(call)
    }
  }

  /**
   * Rejects calls that were already sent `mostTries` times. If the connection is lost for longer than `SHORT_BREAK`,
   * also rejects calls that were never sent. Call this when the connection is lost, and after every attempt to connect
   * that has failed.
   */
  disconnected() {
    this.disconnectedSince ??= Date.now()
    const isLongBreak = Date.now() - this.disconnectedSince > SHORT_BREAK
    for (const call of this.calls.values()) {
      call.isSent = false
      if (call.tries === call.mostTries) this.rejectCall(call, new Error(`No answer to ${call.message.name}`))
      else if (isLongBreak && !call.tries) this.rejectCall(call, new Offline())
    }
  }

  private send(call: Call) {
    call.tries++
    call.isSent = true
    this.transmit(call.message)
  }

  private rejectCall({ message, reject }: Call, error: Error) {
    this.calls.delete(message.id)
    reject(error)
  }
}
