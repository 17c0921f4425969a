import type { Server } from 'node:http'
import { setImmediate as letOthersIn } from 'node:timers/promises'
import { WebSocketServer, type WebSocket } from 'ws'
import { z } from 'zod'
import { decode, encode } from '@/both/codec'
import type { ClientMessage, ServerMessage } from '@/both/messages'
import { Pieces, piecesOf } from '@/both/pieces'
import { afterCommit } from '../store/store'
import { nextNight, onEvery } from '../work/dueWork'
import type { Line } from './caller'
import { callMethod, preparePublication, type Bodies } from './calls'
import { WORTH_COMPRESSING, type Piece } from './news'
import { refusalOf, refuse } from './refuse'
import { forgetExpired } from './signIns'
import { Subscription } from './subscription'

const LONGEST_MESSAGE = 4 * 2 ** 20
/** A sign-up form, at most. */
const LONGEST_OF_VISITORS = 2 ** 18
const MOST_SUBSCRIPTIONS = 300
/** What a short message takes up beside its text. */
const COST_OF_WAITING = 1000
const HEARTBEAT = 30_000
/** Lists shrink to a fifth, and no connection keeps memory for it. */
const COMPRESSION = {
  threshold: WORTH_COMPRESSING,
  serverNoContextTakeover: true,
  clientNoContextTakeover: true,
}

const id = z.number().int().nonnegative()
const callId = z.string().min(8).max(64)
const request = { name: z.string().max(100), args: z.array(z.unknown()).max(20) }
const clientMessage: z.ZodType<Exclude<ClientMessage, { type: 'ping' }>> = z.discriminatedUnion('type', [
  z.object({ type: z.literal('call'), id: callId, ...request, fromOutbox: z.boolean().optional() }),
  z.object({ type: z.literal('subscribe'), id, ...request, after: id.optional() }),
  z.object({ type: z.literal('unsubscribe'), id }),
])
/** Answered at once, whatever waits for its turn. */
const PING = encode({ type: 'ping' } satisfies ClientMessage)

const open = new Set<Connection>()

/** One page that is connected, and who has signed in there. */
export class Connection implements Line {
  userId?: string
  /** The stored sign-in that this connection relies on. */
  tokenId?: string
  private readonly subscriptions = new Map<number, Subscription>()
  private readonly pieces = new Pieces()
  private lastTask = Promise.resolve()
  /** What the messages take up that wait for their turn. */
  private backlog = 0

  constructor(
    private readonly socket: WebSocket,
    readonly address: string,
    private readonly bodies: Bodies,
  ) {
    open.add(this)
    socket.on('message', data => this.receive(String(data)))
    socket.on('error', () => socket.terminate())
    socket.on('close', () => this.end())
    this.keepAlive()
  }

  enter(userId: string, tokenId: string) {
    this.userId = userId
    this.tokenId = tokenId
    this.renew()
  }

  leave() {
    this.userId = this.tokenId = undefined
    this.renew()
  }

  /** The page comes back, cannot resume its sign-in, and so learns that it was signed out. */
  expel() {
    this.leave()
    this.socket.close(4401, 'signed out')
  }

  private renew() {
    for (const subscription of this.subscriptions.values()) subscription.renew()
  }

  /** The page relies on it that an answer comes after what the call has changed. */
  private catchUp() {
    for (const subscription of this.subscriptions.values()) subscription.catchUp()
  }

  readonly send = (message: ServerMessage) => this.sendPieces(piecesOf(encode(message)))

  readonly sendPieces = (pieces: readonly Piece[]) => {
    if (this.socket.readyState !== this.socket.OPEN) return
    for (const piece of pieces) this.socket.send(piece, { binary: false })
  }

  private receive(piece: string) {
    const text = this.pieces.add(piece)
    if (this.pieces.begun.length > LONGEST_MESSAGE) return this.socket.terminate()
    // Whoever sends something long hears meanwhile that it arrives.
    if (text === undefined || text === PING) this.send({ type: 'pong' })
    else this.lastTask = this.takeTurn(text, this.lastTask)
  }

  /** One message after the other, in the order sent, and those of others in between. */
  private async takeTurn(text: string, lastTask: Promise<void>) {
    this.grow(text.length + COST_OF_WAITING)
    await lastTask
    await letOthersIn()
    if (open.has(this)) await this.handle(text)
    this.grow(-text.length - COST_OF_WAITING)
  }

  /** Whoever sends without end has to wait; a page never comes near this. */
  private grow(size: number) {
    this.backlog += size
    if (this.backlog > LONGEST_MESSAGE) this.socket.pause()
    else if (this.socket.isPaused) this.socket.resume()
  }

  private read(text: string) {
    let given: unknown
    try {
      given = decode(text)
      return clientMessage.parse(given)
    } catch {
      const sentId = callId.safeParse((given as { id?: unknown } | undefined)?.id)
      const error = { code: 'malformed', reason: 'The server could not read this message' }
      this.send({ type: 'refused', id: sentId.data ?? '', error })
    }
  }

  private async handle(text: string) {
    if (!this.userId && text.length > LONGEST_OF_VISITORS) return this.socket.close(1009, 'too long')
    const message = this.read(text)
    if (message?.type === 'call') await this.call(message)
    else if (message?.type === 'subscribe') this.subscribe(message)
    else if (message) this.unsubscribe(message.id)
  }

  private async call({ id, name, args, fromOutbox }: Extract<ClientMessage, { type: 'call' }>) {
    try {
      const result = await callMethod(this.bodies, this, name, args, id, fromOutbox)
      this.catchUp()
      this.send({ type: 'answered', id, result })
    } catch (error) {
      this.send({ type: 'refused', id, error: refusalOf(error, name) })
    }
  }

  private subscribe({ id, name, args, after }: Extract<ClientMessage, { type: 'subscribe' }>) {
    try {
      if (this.subscriptions.has(id)) refuse('badInput', `The subscription ${id} is running already`)
      if (this.subscriptions.size >= MOST_SUBSCRIPTIONS)
        refuse('tooMuchAtOnce', 'Esta página ha pedido demasiado a la vez. Recárgala.')
      const subscription = new Subscription(id, preparePublication(this.bodies, this, name, args), this)
      subscription.start(after === undefined ? undefined : this.subscriptions.get(after))
      this.subscriptions.set(id, subscription)
    } catch (error) {
      this.send({ type: 'ended', subscription: id, error: refusalOf(error, name) })
    }
  }

  private unsubscribe(id: number) {
    this.subscriptions.get(id)?.end()
    this.subscriptions.delete(id)
  }

  private end() {
    open.delete(this)
    for (const id of this.subscriptions.keys()) this.unsubscribe(id)
  }

  /** A page that vanished without a word would keep its subscriptions running for hours. */
  private keepAlive() {
    let heard = true
    // A slow phone that receives something long answers the server's question late, but asks its own.
    for (const sign of ['pong', 'message']) this.socket.on(sign, () => (heard = true))
    const timer = setInterval(() => {
      if (!heard) return this.socket.terminate()
      heard = false
      this.socket.ping()
    }, HEARTBEAT)
    this.socket.on('close', () => clearInterval(timer))
  }
}

afterCommit(changes => {
  const revoked = new Set(
    changes
      .filter(({ collection, after }) => collection === 'Tokens' && !after)
      .map(({ before }) => before?._id),
  )
  if (revoked.size) for (const connection of open) if (revoked.has(connection.tokenId)) connection.expel()
})

onEvery('forgetSignIns', nextNight, () => forgetExpired(new Set([...open].map(({ tokenId }) => tokenId))))

/** Takes the connections at `/socket`. */
export function openDoor(server: Server, bodies: Bodies) {
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: LONGEST_MESSAGE,
    perMessageDeflate: COMPRESSION,
  })
  server.on('upgrade', (request, socket, head) => {
    if (request.url?.split('?')[0] === '/socket') {
      const address = request.socket.remoteAddress ?? ''
      sockets.handleUpgrade(request, socket, head, accepted => new Connection(accepted, address, bodies))
    } else if (server.listenerCount('upgrade') === 1) socket.destroy()
  })
  return () => {
    for (const socket of sockets.clients) socket.terminate()
  }
}
