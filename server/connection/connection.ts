import type { Server } from 'node:http'
import type { Socket } from 'node:net'
import { setImmediate as letOthersIn } from 'node:timers/promises'
import { WebSocketServer, type WebSocket } from 'ws'
import { z } from 'zod'
import { decode, encode } from '@/both/codec'
import type { ClientMessage, ServerMessage } from '@/both/messages'
import { Pieces, piecesOf } from '@/both/pieces'
import { MOST_SEEN } from '@/both/seen'
import { afterCommit } from '../store/store'
import { nextNight, onEvery } from '../work/dueWork'
import { countedAs } from './attempts'
import type { Line } from './caller'
import { callMethod, preparePublication, type Bodies } from './calls'
import { networkOf } from './networks'
import { WORTH_COMPRESSING, type Piece } from './news'
import { isFromElsewhere } from './origins'
import { doneFrom } from './pages'
import { refusalOf, refuse } from './refuse'
import { seenShape } from './seen'
import { Share } from './shares'
import { forgetExpired } from './signIns'
import { Subscription } from './subscription'

const LONGEST_MESSAGE = 4 * 2 ** 20
/** A sign-up form, at most. */
const LONGEST_OF_VISITORS = 2 ** 18
/** A piece of a long message, however many bytes its signs take. */
const LONGEST_FRAME = 2 ** 18
/** What may wait to be taken before the next question has to wait, too. */
const MUCH_UNSENT = 2 ** 20
/** Somebody hears much news and takes none of it. The longest list is a fraction of it. */
const MOST_UNSENT = 2 ** 26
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
  z.object({
    type: z.literal('call'),
    id: callId,
    ...request,
    fromOutbox: z.boolean().optional(),
    seen: z.array(seenShape).max(MOST_SEEN).optional(),
  }),
  z.object({ type: z.literal('subscribe'), id, ...request, after: id.optional() }),
  z.object({ type: z.literal('unsubscribe'), id }),
])
/** Answered at once, whatever waits for its turn. */
const PING = encode({ type: 'ping' } satisfies ClientMessage)

interface Receiver {
  readonly _state: number
  readonly _bufferedBytes: number
  readonly _fragments: readonly unknown[]
}
/** The library tells only of whole messages. */
const isWithinMessage = (socket: WebSocket) => {
  const { _receiver: receiver } = socket as unknown as { _receiver: Receiver }
  return !!(receiver._state || receiver._bufferedBytes || receiver._fragments.length)
}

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
  private readonly share: Share

  constructor(
    private readonly socket: WebSocket,
    line: Socket,
    private readonly bodies: Bodies,
    readonly network = networkOf(line),
  ) {
    open.add(this)
    this.share = new Share(() => socket.terminate())
    socket.on('message', data => this.receive(String(data)))
    // Not only with each message: it may never end.
    socket.on('message', this.weighSoon)
    line.on('data', this.weighSoon)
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
    this.weigh()
    for (const subscription of this.subscriptions.values()) subscription.renew()
  }

  /** The page relies on it that an answer comes after what the call has changed. */
  private catchUp() {
    for (const subscription of this.subscriptions.values()) subscription.catchUp()
  }

  readonly send = (message: ServerMessage) => this.sendPieces(piecesOf(encode(message)))

  readonly sendPieces = (pieces: readonly Piece[]) => {
    if (this.socket.readyState !== this.socket.OPEN) return
    if (this.socket.bufferedAmount > MOST_UNSENT) return this.socket.terminate()
    if (this.socket.bufferedAmount > MUCH_UNSENT) this.weighSoon()
    for (const piece of pieces) this.socket.send(piece, { binary: false })
  }

  private receive(piece: string) {
    if (this.socket.readyState !== this.socket.OPEN) return
    const text = this.pieces.add(piece)
    const { length } = this.pieces.begun
    if (length > LONGEST_MESSAGE) return this.socket.terminate()
    if (length > this.longest) void this.awaitSignIn()
    if (text === undefined || text === PING) this.confirm()
    else this.lastTask = this.takeTurn(text, this.lastTask)
  }

  /** Whoever sends something long hears meanwhile that it arrives. What is still on its way says so, too. */
  private confirm() {
    if (this.socket.bufferedAmount < WORTH_COMPRESSING) this.send({ type: 'pong' })
  }

  get isClosed() {
    return !open.has(this)
  }

  private get longest() {
    return this.userId ? LONGEST_MESSAGE : LONGEST_OF_VISITORS
  }

  /** A page that comes back sends what it has kept right behind its token, which may still wait for its turn. */
  private async awaitSignIn() {
    this.socket.pause()
    await this.lastTask
    this.socket.resume()
    if (!this.userId) this.refuseLong()
  }

  private refuseLong() {
    this.pieces.begun = ''
    this.socket.close(1009, 'too long')
  }

  private readonly weighSoon = () => void setImmediate(() => this.weigh())

  /** All lines of somebody have a bound in common, which pages never come near. */
  private weigh() {
    const { socket, pieces, backlog } = this
    const begun = pieces.begun.length + (isWithinMessage(socket) ? LONGEST_FRAME : 0)
    this.share.keep(open.has(this) ? begun + backlog + socket.bufferedAmount : 0, countedAs(this))
  }

  /** Whoever asks and takes no answers has to wait. A slow phone has taken all of them in the end. */
  private async untilTaken() {
    const { socket } = this
    if (socket.bufferedAmount > MUCH_UNSENT) await new Promise(taken => socket.ping('', false, taken))
  }

  /** One message after the other, in the order sent, and those of others in between. */
  private async takeTurn(text: string, lastTask: Promise<void>) {
    this.grow(text.length + COST_OF_WAITING)
    await lastTask
    await this.untilTaken()
    await letOthersIn()
    if (open.has(this)) await this.handle(text)
    this.grow(-text.length - COST_OF_WAITING)
  }

  /** Whoever sends without end has to wait; a page never comes near this. */
  private grow(size: number) {
    this.backlog += size
    if (this.backlog > this.longest) this.socket.pause()
    else if (this.socket.isPaused) this.socket.resume()
    this.weigh()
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
    if (text.length > this.longest) return this.refuseLong()
    const message = this.read(text)
    if (message?.type === 'call') await this.call(message)
    else if (message?.type === 'subscribe') this.subscribe(message)
    else if (message) this.unsubscribe(message.id)
  }

  private async call({ id, name, args, fromOutbox, seen }: Extract<ClientMessage, { type: 'call' }>) {
    try {
      const result = await doneFrom(this, () =>
        callMethod(this.bodies, this, name, args, id, fromOutbox, seen),
      )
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
    this.weigh()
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
    maxPayload: LONGEST_FRAME,
    perMessageDeflate: COMPRESSION,
  })
  server.on('upgrade', (request, socket, head) => {
    // A line may break off before it has its answer.
    socket.on('error', () => socket.destroy())
    if (request.url?.split('?')[0] === '/socket') {
      // Another site's page could use up what its visitors' network may try.
      if (isFromElsewhere(request)) return void socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
      const accept = (accepted: WebSocket) => new Connection(accepted, request.socket, bodies)
      sockets.handleUpgrade(request, socket, head, accept)
    } else if (server.listenerCount('upgrade') === 1) socket.destroy()
  })
  return () => {
    for (const socket of sockets.clients) socket.terminate()
  }
}
