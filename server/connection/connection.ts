/**
 * The WebSocket connections of the pages. Each message of a page calls a method, starts a subscription or ends one. The
 * server handles the messages of a page in the order in which they were sent, and pages take turns. Limits on messages
 * and memory protect the server. In normal use, no page comes near these limits.
 */
import type { Server } from 'node:http'
import type { Socket } from 'node:net'
import { setImmediate as yieldToOthers } from 'node:timers/promises'
import { WebSocketServer, type WebSocket } from 'ws'
import { z } from 'zod'
import { decode, encode } from '@/both/codec'
import type { ClientMessage, ServerMessage } from '@/both/messages'
import { Pieces, piecesOf } from '@/both/pieces'
import { MOST_SEEN } from '@/both/seen'
import { afterCommit } from '../store/store'
import { nextNight, repeatWork } from '../work/dueWork'
import { countedAs } from './attempts'
import type { PageConnection } from '../rights/caller'
import { callMethod, preparePublication, type Bodies } from './calls'
import { networkOf } from './networks'
import { isFromOtherSite } from './origins'
import { runAsPage } from './currentPage'
import { refusalOf, refuse } from '../rights/refuse'
import { seenShape } from './seen'
import { MemoryUse } from './memoryUse'
import { forgetExpired } from '../rights/signIns'
import { Subscription } from './subscription'

const LONGEST_MESSAGE = 4 * 2 ** 20
/** The longest message of a visitor, in characters. No sign-up form is longer. */
const LONGEST_OF_VISITORS = 2 ** 18
/** The longest frame, in bytes. Enough for every piece of a long message (`src/both/pieces.ts`). */
const LONGEST_FRAME = 2 ** 18
/**
 * In bytes. While more data than this is waiting to be sent to a page, the server does not handle the next message of
 * the page.
 */
const MUCH_UNSENT = 2 ** 20
/**
 * In bytes. If more data than this is waiting to be sent, the page has stopped reading, and its connection is closed.
 * Even the longest list is only a fraction of this size.
 */
const MOST_UNSENT = 2 ** 26
const MOST_SUBSCRIPTIONS = 300
/** Added to the length of each queued message, so that many short messages also reach the limit of the queue. */
const QUEUE_OVERHEAD = 1000
const HEARTBEAT = 30_000
/** In characters: compressing a shorter message costs more than it saves. */
const WORTH_COMPRESSING = 4096
/**
 * Compression shrinks lists to a fifth. With "context takeover", the library would ignore `threshold`. After its first
 * compressed message, each open connection keeps about 0.2 MB for the next one.
 */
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
/**
 * The text of a ping message. The server answers it immediately, even if other messages of the page are still queued.
 */
const PING = encode({ type: 'ping' } satisfies ClientMessage)

interface Receiver {
  readonly _state: number
  readonly _bufferedBytes: number
  readonly _fragments: readonly unknown[]
}
/**
 * True if only a part of a message has arrived. The `ws` library only reports whole messages, so this function reads
 * the internal state of the library. Therefore, `package.json` names the exact version of `ws`.
 */
const isWithinMessage = (socket: WebSocket) => {
  const { _receiver: receiver } = socket as unknown as { _receiver: Receiver }
  return !!(receiver._state || receiver._bufferedBytes || receiver._fragments.length)
}

const openConnections = new Set<Connection>()

export class Connection implements PageConnection {
  userId?: string
  tokenId?: string
  private readonly subscriptions = new Map<number, Subscription>()
  private readonly pieces = new Pieces()
  private lastTask = Promise.resolve()
  /** The size of the queued messages, in characters. */
  private queueSize = 0
  private readonly memoryUse: MemoryUse

  constructor(
    private readonly socket: WebSocket,
    line: Socket,
    private readonly bodies: Bodies,
    readonly network = networkOf(line),
  ) {
    openConnections.add(this)
    this.memoryUse = new MemoryUse(() => socket.terminate())
    socket.on('message', data => this.receive(String(data)))
    // The memory use is also updated on each packet, because a message that never ends causes no `message` event.
    socket.on('message', this.updateMemoryUseSoon)
    line.on('data', this.updateMemoryUseSoon)
    socket.on('error', () => socket.terminate())
    socket.on('close', () => this.end())
    this.keepAlive()
  }

  signIn(userId: string, tokenId: string) {
    this.userId = userId
    this.tokenId = tokenId
    this.renewSubscriptions()
  }

  signOut() {
    this.userId = this.tokenId = undefined
    this.renewSubscriptions()
  }

  /** Signs the page out. The page reconnects, fails to resume its sign-in, and then shows that it was signed out. */
  signOutPage() {
    this.signOut()
    this.socket.close(4401, 'signed out')
  }

  private renewSubscriptions() {
    this.updateMemoryUse()
    for (const subscription of this.subscriptions.values()) subscription.renew()
  }

  /** Sends the changes made by a call. Pages rely on receiving these changes before the result of the call. */
  private sendUpdates() {
    for (const subscription of this.subscriptions.values()) subscription.sendUpdate()
  }

  readonly send = (message: ServerMessage) => this.sendText(encode(message))

  readonly sendText = (message: string) => {
    if (this.socket.readyState !== this.socket.OPEN) return
    if (this.socket.bufferedAmount > MOST_UNSENT) return this.socket.terminate()
    if (this.socket.bufferedAmount > MUCH_UNSENT) this.updateMemoryUseSoon()
    for (const piece of piecesOf(message)) this.socket.send(piece)
  }

  private receive(piece: string) {
    if (this.socket.readyState !== this.socket.OPEN) return
    const text = this.pieces.add(piece)
    const { length } = this.pieces.received
    if (length > LONGEST_MESSAGE) return this.socket.terminate()
    if (length > this.longest) void this.awaitSignIn()
    if (text === undefined || text === PING) this.sendPong()
    else this.lastTask = this.takeTurn(text, this.lastTask)
  }

  /**
   * Tells the page that a piece of a long message has arrived. Sends nothing if other data is already on its way to the
   * page.
   */
  private sendPong() {
    if (this.socket.bufferedAmount < WORTH_COMPRESSING) this.send({ type: 'pong' })
  }

  get isClosed() {
    return !openConnections.has(this)
  }

  private get longest() {
    return this.userId ? LONGEST_MESSAGE : LONGEST_OF_VISITORS
  }

  /**
   * Waits until earlier messages are handled, then refuses a long message if nobody is signed in. A page that
   * reconnects sends its sign-in and its unsent calls together, so the sign-in may still be queued.
   */
  private async awaitSignIn() {
    this.socket.pause()
    await this.lastTask
    this.socket.resume()
    if (!this.userId) this.refuseLong()
  }

  private refuseLong() {
    this.pieces.received = ''
    this.socket.close(1009, 'too long')
  }

  private readonly updateMemoryUseSoon = () => void setImmediate(() => this.updateMemoryUse())

  /**
   * Updates the memory use of this connection. `MemoryUse` limits the sum for all connections of an account or network.
   */
  private updateMemoryUse() {
    const { socket, pieces, queueSize } = this
    const unfinishedSize = pieces.received.length + (isWithinMessage(socket) ? LONGEST_FRAME : 0)
    this.memoryUse.setSize(
      openConnections.has(this) ? unfinishedSize + queueSize + socket.bufferedAmount : 0,
      countedAs(this),
    )
  }

  /** Waits until most data has been sent. A page that sends requests but does not read the answers has to wait. */
  private async waitUntilSent() {
    const { socket } = this
    if (socket.bufferedAmount > MUCH_UNSENT) await new Promise(taken => socket.ping('', false, taken))
  }

  /** Handles a message after the previous message of this page. Messages of other pages are handled in between. */
  private async takeTurn(text: string, lastTask: Promise<void>) {
    this.changeQueueSize(text.length + QUEUE_OVERHEAD)
    await lastTask
    await this.waitUntilSent()
    await yieldToOthers()
    if (openConnections.has(this)) await this.handle(text)
    this.changeQueueSize(-text.length - QUEUE_OVERHEAD)
  }

  /** Changes the size of the queue. Stops reading from the page while too much is queued. */
  private changeQueueSize(size: number) {
    this.queueSize += size
    if (this.queueSize > this.longest) this.socket.pause()
    else if (this.socket.isPaused) this.socket.resume()
    this.updateMemoryUse()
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
      const result = await runAsPage(this, () =>
        callMethod(this.bodies, this, name, args, id, fromOutbox, seen),
      )
      this.sendUpdates()
      this.send({ type: 'answered', id, result })
    } catch (error) {
      this.send({ type: 'refused', id, error: refusalOf(error, name) })
    }
  }

  private subscribe({ id, name, args, after }: Extract<ClientMessage, { type: 'subscribe' }>) {
    try {
      if (this.subscriptions.has(id))
        refuse('badInput', { reason: `The subscription ${id} is running already` })
      if (this.subscriptions.size >= MOST_SUBSCRIPTIONS) refuse('tooMuchAtOnce')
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
    openConnections.delete(this)
    this.updateMemoryUse()
    for (const id of this.subscriptions.keys()) this.unsubscribe(id)
  }

  /**
   * Closes the connection if the page has disappeared without closing it. Otherwise, its subscriptions would keep
   * running for hours.
   */
  private keepAlive() {
    let isAlive = true
    // Every message shows that the page is alive. A phone that is receiving much data answers pings late.
    for (const sign of ['pong', 'message']) this.socket.on(sign, () => (isAlive = true))
    const timer = setInterval(() => {
      if (!isAlive) return this.socket.terminate()
      isAlive = false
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
  if (revoked.size)
    for (const connection of openConnections) if (revoked.has(connection.tokenId)) connection.signOutPage()
})

repeatWork('forgetSignIns', nextNight, () =>
  forgetExpired(new Set([...openConnections].map(({ tokenId }) => tokenId))),
)

/** Accepts WebSocket connections at `/socket`. Returns a function that closes all of them. */
export function acceptConnections(server: Server, bodies: Bodies) {
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: LONGEST_FRAME,
    perMessageDeflate: COMPRESSION,
  })
  server.on('upgrade', (request, socket, head) => {
    // The connection may break before the answer is sent.
    socket.on('error', () => socket.destroy())
    if (request.url?.split('?')[0] === '/socket') {
      // Without this check, another site could use up the limits of a network through the browsers of its visitors.
      if (isFromOtherSite(request)) return void socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
      const accept = (accepted: WebSocket) => new Connection(accepted, request.socket, bodies)
      sockets.handleUpgrade(request, socket, head, accept)
    } else if (server.listenerCount('upgrade') === 1) socket.destroy()
  })
  return () => {
    for (const socket of sockets.clients) socket.terminate()
  }
}
