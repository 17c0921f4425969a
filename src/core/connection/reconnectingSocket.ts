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
import { pollServer } from './pollServer'

/** The time between two pings, in ms. */
const PING_INTERVAL = 2000
/**
 * After this number of pings without an answer, the connection counts as lost. Measuring the time instead would be
 * wrong, because browsers stop the timers of pages in the background.
 */
const MOST_UNANSWERED_PINGS = 4
/** The longest pause between two attempts to connect, in ms. */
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
  private pingTimer?: ReturnType<typeof setInterval>
  private retryTimer?: ReturnType<typeof setTimeout>
  private unansweredPings = 0
  private failures = 0
  private stopPolling?: () => void

  constructor(
    private readonly address: string,
    private readonly listener: Listener,
  ) {}

  /** Connects if there is no connection. Otherwise sends a ping, to see whether the connection still works. */
  check() {
    if (this.socket) this.ping()
    else this.open()
  }

  /**
   * Call this when the network is back. Replaces an attempt to connect that began without a network, because such an
   * attempt can hang for a long time.
   */
  onNetworkBack() {
    const { socket } = this
    if (socket && socket.readyState !== WebSocket.OPEN) {
      clearInterval(this.pingTimer)
      this.socket = undefined
      socket.close()
    }
    this.check()
  }

  /**
   * Call this when the device reports that it is offline. Closes the connection, because messages on it would be sent
   * much later, or never. If the device is in fact online, a new connection is opened soon.
   */
  onNetworkLost() {
    if (this.socket) this.handleLoss(this.socket)
  }

  send(message: ClientMessage) {
    for (const piece of piecesOf(encode(message))) this.socket?.send(piece)
  }

  private open() {
    const socket = takeFirstSocket(this.address) ?? new WebSocket(this.address)
    const pieces = new Pieces()
    this.socket = socket
    this.unansweredPings = 0
    this.pingTimer = setInterval(() => this.pingOrReconnect(socket), PING_INTERVAL)
    clearTimeout(this.retryTimer)
    const opened = () => {
      if (socket !== this.socket) return
      this.stopPolling?.()
      this.stopPolling = undefined
      this.listener.opened()
      this.state.value = 'online'
    }
    if (socket.readyState === WebSocket.OPEN) opened()
    else socket.onopen = opened
    socket.onmessage = ({ data }) => {
      if (socket !== this.socket) return
      this.unansweredPings = this.failures = 0
      const message = pieces.add(data)
      if (message !== undefined) this.listener.received(decode(message) as ServerMessage)
    }
    socket.onclose = () => this.handleLoss(socket)
  }

  private pingOrReconnect(socket: WebSocket) {
    if (++this.unansweredPings < MOST_UNANSWERED_PINGS) this.ping()
    else this.handleLoss(socket)
  }

  private ping() {
    if (this.socket?.readyState === WebSocket.OPEN) this.send({ type: 'ping' })
  }

  private handleLoss(socket: WebSocket) {
    if (socket !== this.socket) return
    clearInterval(this.pingTimer)
    this.socket = undefined
    socket.close()
    const pause = Math.min(100 * 2 ** this.failures++, LONGEST_PAUSE)
    // Random, so that not all pages connect at the same time when the server is back.
    this.retryTimer = setTimeout(() => this.open(), pause * (0.5 + Math.random() / 2))
    this.stopPolling ??= pollServer(this.address.replace(/^ws(.*)\/socket$/, 'http$1/alive'), () =>
      this.onNetworkBack(),
    )
    this.state.value = 'offline'
    this.listener.closed()
  }
}
