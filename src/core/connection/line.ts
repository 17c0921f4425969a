/**
 * Keeps one WebSocket open, for `socket.ts`. `ReconnectingSocket` sends a ping every 2 seconds. After 8 seconds without
 * any message, the connection counts as lost, and a new one is opened. The pause before an attempt grows from 0.1 to 30
 * seconds. During the pause, `pollServer` checks whether the server is back, and then ends the pause.
 */
import { shallowRef } from 'vue'
import { decode, encode } from '@/both/codec'
import type { ClientMessage, ServerMessage } from '@/both/messages'
import { Pieces, piecesOf } from '@/both/pieces'
import type { ConnectionState } from './adapter'
import { pollServer } from './lookFor'

/** The time between two pings, in ms. */
const BEAT = 2000
/** The number of pings without an answer. Not in ms, because browsers stop the timers of pages in the background. */
const LONGEST_SILENCE = 4
/** In ms. */
const LONGEST_PAUSE = 30_000

declare global {
  interface Window {
    /** Opened by `public/connect.js` while the application was still loading. */
    firstSocket?: WebSocket
  }
}

const takeFirstSocket = (address: string) => {
  const { firstSocket: socket } = window
  window.firstSocket = undefined
  return socket?.url === address && socket.readyState <= WebSocket.OPEN ? socket : undefined
}

interface Listener {
  opened(): void
  received(message: ServerMessage): void
  closed(): void
}

export class ReconnectingSocket {
  readonly state = shallowRef<ConnectionState>('connecting')
  private socket?: WebSocket
  private beating?: ReturnType<typeof setInterval>
  private waiting?: ReturnType<typeof setTimeout>
  private silence = 0
  private failures = 0
  private stopLooking?: () => void

  constructor(
    private readonly address: string,
    private readonly listener: Listener,
  ) {}

  /** Connects if there is no connection. Otherwise sends a ping, to see whether the connection still works. */
  check() {
    if (this.socket) this.ask()
    else this.open()
  }

  /**
   * Call this when the network is back. Replaces an attempt to connect that began without a network, because such an
   * attempt can hang for a long time.
   */
  found() {
    const { socket } = this
    if (socket && socket.readyState !== WebSocket.OPEN) {
      clearInterval(this.beating)
      this.socket = undefined
      socket.close()
    }
    this.check()
  }

  /**
   * Call this when the device reports that it is offline. Closes the connection, because messages on it would be sent
   * much later, or never. If the device is wrong, a new connection is opened soon.
   */
  drop() {
    if (this.socket) this.lose(this.socket)
  }

  send(message: ClientMessage) {
    for (const piece of piecesOf(encode(message))) this.socket?.send(piece)
  }

  private open() {
    const socket = takeFirstSocket(this.address) ?? new WebSocket(this.address)
    const pieces = new Pieces()
    this.socket = socket
    this.silence = 0
    this.beating = setInterval(() => this.beat(socket), BEAT)
    clearTimeout(this.waiting)
    const opened = () => {
      if (socket !== this.socket) return
      this.stopLooking?.()
      this.stopLooking = undefined
      this.listener.opened()
      this.state.value = 'online'
    }
    if (socket.readyState === WebSocket.OPEN) opened()
    else socket.onopen = opened
    socket.onmessage = ({ data }) => {
      if (socket !== this.socket) return
      this.silence = this.failures = 0
      const message = pieces.add(data)
      if (message !== undefined) this.listener.received(decode(message) as ServerMessage)
    }
    socket.onclose = () => this.lose(socket)
  }

  private beat(socket: WebSocket) {
    if (++this.silence < LONGEST_SILENCE) this.ask()
    else this.lose(socket)
  }

  private ask() {
    if (this.socket?.readyState === WebSocket.OPEN) this.send({ type: 'ping' })
  }

  private lose(socket: WebSocket) {
    if (socket !== this.socket) return
    clearInterval(this.beating)
    this.socket = undefined
    socket.close()
    const pause = Math.min(100 * 2 ** this.failures++, LONGEST_PAUSE)
    // Random, so that not all pages connect at the same time when the server is back.
    this.waiting = setTimeout(() => this.open(), pause * (0.5 + Math.random() / 2))
    this.stopLooking ??= pollServer(this.address.replace(/^ws(.*)\/socket$/, 'http$1/alive'), () =>
      this.found(),
    )
    this.state.value = 'offline'
    this.listener.closed()
  }
}
