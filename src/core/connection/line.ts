import { shallowRef } from 'vue'
import { decode, encode } from '@/both/codec'
import type { ClientMessage, ServerMessage } from '@/both/messages'
import { Pieces, piecesOf } from '@/both/pieces'
import type { ConnectionState } from './adapter'
import { lookFor } from './lookFor'

/** How often the server is asked for a sign of life. */
const BEAT = 2000
/** Counted in beats, which also stand still while the page does. */
const LONGEST_SILENCE = 4
const LONGEST_PAUSE = 30_000

declare global {
  interface Window {
    /** Opened by the page while the application was still on its way. */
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

/** One WebSocket that notices when it is dead, and opens again by itself. */
export class Line {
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

  /** Opens the line when it is closed, and asks an open one for a sign of life. */
  check() {
    if (this.socket) this.ask()
    else this.open()
  }

  /** There is a line again: an attempt from before may hang for long. */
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
   * The device says that it has no line. What is sent on the old one meanwhile would leave much later, or never; where
   * the device is wrong, a new one opens at once.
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
    // Spread out, so that a server that comes back is not met by everybody at once.
    this.waiting = setTimeout(() => this.open(), pause * (0.5 + Math.random() / 2))
    this.stopLooking ??= lookFor(this.address.replace(/^ws(.*)\/socket$/, 'http$1/alive'), () => this.found())
    this.state.value = 'offline'
    this.listener.closed()
  }
}
