import { shallowRef } from 'vue'
import { decode, encode } from '@/both/codec'
import type { ClientMessage, ServerMessage } from '@/both/messages'
import type { ConnectionState } from './adapter'

const LONGEST_SILENCE = 25_000
const LONGEST_PAUSE = 30_000
/** Slow phones need half a minute for a long list, and cannot answer in between. */
const PATIENCE = 30_000
const SHORT_PATIENCE = 10_000

interface Listener {
  opened(): void
  received(message: ServerMessage): void
  closed(): void
}

/** One WebSocket that notices when it is dead, and opens again by itself. */
export class Line {
  readonly state = shallowRef<ConnectionState>('connecting')
  private socket?: WebSocket
  private timer?: ReturnType<typeof setTimeout>
  private failures = 0

  constructor(
    private readonly address: string,
    private readonly listener: Listener,
  ) {}

  /** Opens the line when it is closed, and asks an open one for a sign of life. */
  check() {
    if (!this.socket) this.open()
    else if (this.socket.readyState === WebSocket.OPEN) this.ask(SHORT_PATIENCE)
  }

  send(message: ClientMessage) {
    this.socket?.send(encode(message))
  }

  private after(delay: number, work: () => void) {
    clearTimeout(this.timer)
    this.timer = setTimeout(work, delay)
  }

  private open() {
    const socket = new WebSocket(this.address)
    this.socket = socket
    this.after(PATIENCE, () => this.lose(socket))
    socket.onopen = () => {
      this.listen()
      this.listener.opened()
      this.state.value = 'online'
    }
    socket.onmessage = ({ data }) => {
      if (socket !== this.socket) return
      this.failures = 0
      this.listen()
      this.listener.received(decode(data) as ServerMessage)
    }
    socket.onclose = () => this.lose(socket)
  }

  private listen() {
    this.after(LONGEST_SILENCE, () => this.ask(PATIENCE))
  }

  private ask(patience: number) {
    this.send({ type: 'ping' })
    this.expectAnswer(patience, this.socket!)
  }

  private expectAnswer(patience: number, socket: WebSocket) {
    const unsent = socket.bufferedAmount
    this.after(patience, () => {
      // A long message that is still leaving is a sign of life, too.
      if (socket.bufferedAmount < unsent) this.expectAnswer(patience, socket)
      else this.lose(socket)
    })
  }

  private lose(socket: WebSocket) {
    if (socket !== this.socket) return
    this.socket = undefined
    socket.close()
    const pause = Math.min(100 * 2 ** this.failures++, LONGEST_PAUSE)
    // Spread out, so that a server that comes back is not met by everybody at once.
    this.after(pause * (0.5 + Math.random() / 2), () => this.open())
    this.state.value = 'offline'
    this.listener.closed()
  }
}
