// @vitest-environment happy-dom
import { readFileSync } from 'node:fs'
import { runInThisContext } from 'node:vm'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { decode, encode } from '@/both/codec'
import type { ClientMessage, ServerMessage } from '@/both/messages'
import { piecesOf } from '@/both/pieces'
import type { Receiver } from './adapter'
import { storeSignIn } from '../session/storedSignIn'
import { Offline, Refused } from './errors'
import { socketServer } from './socket'

/** A simulated server: it accepts connections, answers, and disappears when the test says so. */
class SimulatedSocket {
  static readonly OPEN = 1
  static all: SimulatedSocket[] = []
  readyState = 0
  received: ClientMessage[] = []
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: () => void

  constructor(readonly address: string) {
    SimulatedSocket.all.push(this)
  }
  send(text: string) {
    this.received.push(decode(text) as ClientMessage)
  }
  close() {
    this.readyState = 3
  }
  accept() {
    this.readyState = 1
    this.onopen!()
  }
  break() {
    this.readyState = 3
    this.onclose!()
  }
  tell(message: ServerMessage) {
    this.tellPiece(encode(message))
  }
  tellPiece(data: string) {
    this.onmessage!({ data })
  }
  sent(type: ClientMessage['type']) {
    return this.received.filter(message => message.type === type) as {
      id: number
      name: string
      args: unknown[]
    }[]
  }
}
const socket = () => SimulatedSocket.all.at(-1)!

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', SimulatedSocket)
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('No connection')))
  SimulatedSocket.all = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

let address = 0
const connect = () => {
  const server = socketServer(`${++address}`)
  server.connect(() => void server.accounts.resume('token').catch(() => {}))
  return server
}

const receiver = (): Receiver => ({
  restarted: vi.fn(),
  continued: vi.fn(),
  changed: vi.fn(),
  counted: vi.fn(),
  ready: vi.fn(),
  ended: vi.fn(),
})

const outcomeOf = (call: Promise<unknown>) => call.catch(error => error)

test('sends the sign-in first, then the subscriptions, then the waiting calls', async () => {
  const server = connect()
  const waiting = server.call('addNote', ['text'], 'waiting')
  server.subscribe('notes', [], receiver())
  socket().accept()
  await vi.advanceTimersByTimeAsync(0)
  const names = socket().received.map(message => 'name' in message && message.name)
  expect(names).toEqual(['resumeSignIn', 'notes', 'addNote'])

  socket().tell({ type: 'answered', id: 'waiting', result: { at: new Date(1) } })
  expect(await waiting).toEqual({ at: new Date(1) })
})

const reconnect = (server: ReturnType<typeof connect>) => {
  server.reconnect()
  socket().accept()
}

test('repeats an interrupted call with the same id until the server answers', async () => {
  const server = connect()
  socket().accept()
  const refused = outcomeOf(server.call('addNote', ['refused'], 'first'))
  const answered = outcomeOf(server.call('addNote', ['answered'], 'second'))
  socket().tell({ type: 'refused', id: 'first', error: { code: 'notAllowed', reason: 'No' } })
  expect(await refused).toEqual(new Refused('notAllowed', 'No'))

  for (let breaks = 0; breaks < 3; breaks++) {
    socket().break()
    reconnect(server)
    expect(socket().sent('call').slice(1)).toMatchObject([{ id: 'second', args: ['answered'] }])
  }
  socket().tell({ type: 'answered', id: 'second', result: 'done' })
  expect(await answered).toBe('done')
  socket().break()
  reconnect(server)
  expect(socket().sent('call')).toMatchObject([{ name: 'resumeSignIn' }])
})

test('lets calls wait during a short interruption, and rejects unsent calls during a long one', async () => {
  const server = connect()
  socket().accept()
  socket().break()
  const waiting = server.call('addNote', [], 'waiting')
  reconnect(server)
  socket().tell({ type: 'answered', id: 'waiting' })
  await waiting

  const sent = vi.fn()
  server.call('addNote', [], 'sent').finally(sent)
  socket().break()
  const unsent = outcomeOf(server.call('addNote', [], 'unsent'))
  for (let second = 0; second < 15; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    if (socket().readyState === 0) socket().break()
  }
  expect(await unsent).toBeInstanceOf(Offline)
  reconnect(server)
  expect(socket().sent('call').slice(1)).toMatchObject([{ id: 'sent' }])
  expect(sent).not.toHaveBeenCalled()
})

test('does not send the calls of the previous user after another user has signed in', async () => {
  const server = connect()
  storeSignIn({ userId: 'one', token: '' })
  socket().accept()
  const call = outcomeOf(server.call('addNote', [], 'of one'))
  socket().break()
  storeSignIn({ userId: 'another', token: '' })
  reconnect(server)
  expect(await call).toBeInstanceOf(Offline)
  expect(socket().sent('call')).toHaveLength(1)
  storeSignIn(undefined)
})

test('stops repeating a call that breaks the connection each time', async () => {
  const server = connect()
  const call = outcomeOf(server.call('addNote', [], 'harmful'))
  for (let breaks = 0; breaks < 15; breaks++) {
    reconnect(server)
    socket().break()
  }
  expect(await call).toBeInstanceOf(Error)
  reconnect(server)
  expect(socket().sent('call')).toMatchObject([{ name: 'resumeSignIn' }])
})

test('starts subscriptions again after a reconnection, except for those that have ended', async () => {
  const server = connect()
  socket().accept()
  const [kept, left, refused] = [receiver(), receiver(), receiver()]
  server.subscribe('kept', [1], kept)
  const leave = server.subscribe('left', [], left)
  server.subscribe('refused', [], refused)
  const wireId = socket().sent('subscribe')[2]!.id
  socket().tell({ type: 'ended', subscription: wireId, error: { code: 'notAllowed', reason: 'No' } })
  expect(refused.ended).toHaveBeenCalledWith(new Refused('notAllowed', 'No'))
  leave()
  expect(socket().sent('unsubscribe')).toHaveLength(1)

  socket().break()
  await vi.advanceTimersByTimeAsync(1000)
  socket().accept()
  expect(socket().sent('subscribe')).toMatchObject([{ name: 'kept', args: [1] }])
  expect(kept.restarted).toHaveBeenCalledTimes(2)
})

test('makes longer pauses between attempts, and connects at once when the network or the user is back', async () => {
  const server = connect()
  const attemptsWithin = async (time: number) => {
    const before = SimulatedSocket.all.length
    for (let passed = 0; passed < time; passed += 100) {
      await vi.advanceTimersByTimeAsync(100)
      if (socket().readyState === 0) socket().break()
    }
    return SimulatedSocket.all.length - before
  }
  socket().break()
  expect(await attemptsWithin(10_000)).toBeGreaterThan(3)
  await attemptsWithin(60_000)
  expect(await attemptsWithin(30_000)).toBeLessThan(4)

  for (const comeBack of [() => window.dispatchEvent(new Event('online')), () => server.reconnect()]) {
    SimulatedSocket.all = []
    comeBack()
    expect(SimulatedSocket.all.filter(attempt => attempt.address === `${address}`)).toHaveLength(1)
    socket().break()
  }
})

test('replaces a dead connection within 10 seconds, and keeps a slow one', async () => {
  const server = connect()
  socket().accept()
  const pieces = piecesOf(encode({ type: 'answered', id: 'long', result: 'x'.repeat(200_000) }))
  const answer = server.call('allCollaborators', [], 'long')
  for (const piece of pieces) {
    await vi.advanceTimersByTimeAsync(5000)
    socket().tellPiece(piece)
  }
  expect(await answer).toHaveLength(200_000)
  expect(SimulatedSocket.all).toHaveLength(1)

  await vi.advanceTimersByTimeAsync(10_000)
  expect(server.state.value).toBe('offline')
  expect(SimulatedSocket.all).toHaveLength(2)
})

test('connects within 3 seconds when the server is back, also while an older attempt hangs', async () => {
  const request = vi.fn<() => Promise<object>>().mockRejectedValue(new TypeError('No connection'))
  vi.stubGlobal('fetch', request)
  // Makes the pauses between attempts to connect the same in every run.
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
  const server = connect()
  socket().accept()
  socket().break()
  for (let second = 0; second < 60; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    if (second < 50 && socket().readyState === 0) socket().break()
  }
  const before = SimulatedSocket.all.length
  request.mockResolvedValue({ ok: true })
  await vi.advanceTimersByTimeAsync(2500)
  expect(SimulatedSocket.all).toHaveLength(before + 1)
  socket().accept()
  expect(server.state.value).toBe('online')
  request.mockClear()
  socket().tell({ type: 'pong' })
  await vi.advanceTimersByTimeAsync(5000)
  expect(request).not.toHaveBeenCalled()
})

test('opens only one connection if the application starts before public/connect.js', () => {
  connect()
  runInThisContext(readFileSync('public/connect.js', 'utf8'))
  expect(SimulatedSocket.all).toHaveLength(1)
})
