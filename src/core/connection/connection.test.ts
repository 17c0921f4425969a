import 'fake-indexeddb/auto'
import { Window } from 'happy-dom'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref, watch, type EffectScope } from 'vue'
import { WebSocket } from 'ws'
import { issueToken } from '../../../server/rights/signIns'
import { ACCOUNTS, clientId, PROFESSIONAL } from '../../../server/demo/core'
import { decode } from '@/both/codec'
import type { ServerMessage } from '@/both/messages'
import type { MethodContext } from '@/both/methods/define'
import { afterCommit, db, transaction } from '../../../server/store/store'
import { PASSWORD, startTestServer, STRANGER } from '../../../server/testing'

let running: Awaited<ReturnType<typeof startTestServer>>
let scope: EffectScope
const sockets: WebSocket[] = []

class RecordedSocket extends WebSocket {
  constructor(address: string) {
    super(address)
    this.on('error', () => {})
    sockets.push(this)
  }
}

beforeAll(async () => {
  running = await startTestServer()
  vi.stubGlobal('WebSocket', RecordedSocket)
  const window = new Window({ url: running.address })
  vi.stubGlobal('window', window)
  for (const name of ['document', 'localStorage', 'location'] as const) vi.stubGlobal(name, window[name])
})
afterAll(() => running.stop())

beforeEach(() => {
  localStorage.clear()
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  leavePage()
})

/** Closes the connections of the page. Removes `onclose` first, because the page would otherwise connect again. */
const leavePage = () => {
  for (const socket of sockets.splice(0)) {
    socket.onclose = null
    socket.terminate()
  }
}

/**
 * Breaks all connections. The newest one is not always that of the current page: pages of earlier tests connect again
 * after 8 seconds.
 */
const breakConnection = () => {
  for (const socket of sockets) socket.terminate()
}

/** Starts the page, as after a reload. */
const startPage = async () => {
  leavePage()
  vi.resetModules()
  const server = await import('.')
  const session = await import('../session')
  const collections = await import('@/collections')
  const me = await import('../whoAmI')
  await session.loadSession()
  me.followMe()
  server.connect()
  await server.accounts.resumed
  return { ...server, ...collections, ...me, ...session }
}

const signedIn = async (email: string = ACCOUNTS.professional) => {
  const page = await startPage()
  await page.accounts.signIn(email, PASSWORD)
  return page
}

const until = (condition: () => unknown) =>
  new Promise<void>(resolve => {
    effectScope(true).run(() => watch(condition, met => met && resolve(), { immediate: true, flush: 'sync' }))
  })

const tag = (index: number, tags: string[]) =>
  transaction(() => db.Clients.change(clientId(index), client => void (client.tags = tags)))

test('shows the result of a call in the cache, and rejects a refused call with the reason', async () => {
  const { accounts, callQuietly, call, runningForegroundCalls, Users, user, Refused } = await signedIn()
  expect(user.value?.email).toBe(ACCOUNTS.professional)
  for (const playerId of ['one', 'two', 'three']) {
    await callQuietly('addPlayerId', { playerId })
    expect(Users.findOne(accounts.userId.value!)).toMatchObject({ playerId })
  }
  const refused = call('allCollaborators', { profId: 'strangerProfessional' })
  expect(runningForegroundCalls.value).toBe(1)
  await expect(refused).rejects.toBeInstanceOf(Refused)
  expect(runningForegroundCalls.value).toBe(0)
})

test('runs a call once, and resolves it, if the connection breaks before the answer', async () => {
  const { callQuietly, subscribe, Notes } = await signedIn()
  const notes = scope.run(() => subscribe('allNotes', () => [clientId(7)]))!
  await until(() => notes.ready)
  const stop = afterCommit(breakConnection)
  const call = callQuietly('addNote', { note: 'cut off', client: clientId(7) })
  await vi.waitFor(() => expect(db.Notes.count({ note: 'cut off' })).toBe(1))
  stop()
  await call
  expect(notes.find(Notes).filter(({ note }) => note === 'cut off')).toHaveLength(1)
})

test('shows the predicted result of a shared method until the real result has arrived', async () => {
  vi.doMock('@/both/methods', () => ({
    sharedMethods: {
      addPlayerId({ db, caller, newId }: MethodContext, { playerId }: { playerId: string }) {
        db.Users.change(caller.userId!, user => Object.assign(user, { playerId: `${playerId}?` }))
        db.EmailRegister.insert({ _id: newId() })
      },
    },
  }))
  const { accounts, callQuietly, Users, EmailRegister } = await signedIn()
  const shown = () => (Users.findOne(accounts.userId.value!) as { playerId?: string }).playerId
  await callQuietly('addPlayerId', { playerId: 'first' })
  await vi.dynamicImportSettled()

  const call = callQuietly('addPlayerId', { playerId: 'second' })
  expect([shown(), EmailRegister.find().length]).toEqual(['second?', 1])
  await call
  expect([shown(), EmailRegister.find().length]).toEqual(['second', 0])
  vi.doUnmock('@/both/methods')
})

test('gives collaborators the business, the team and the permissions that the owner has set', async () => {
  const page = await signedIn(ACCOUNTS.collaborator)
  await until(() => page.business.value && page.teamCollaborators.value)
  expect(page.business.value?._id).toBe(PROFESSIONAL)
  expect(page.professional.value?.personalData?.name).toBe('Diego')
  expect(page.permissions.value).toMatchObject({ addForms: true, accessPlanAndProducts: false })
  expect(page.teamCollaborators.value).toHaveLength(2)

  const allowed = { ...db.Professionals.findOne(PROFESSIONAL)!.preferences!.colab }
  const allow = (colab: Record<string, unknown>) =>
    transaction(() =>
      db.Professionals.change(PROFESSIONAL, ({ preferences }) => void (preferences!.colab = colab)),
    )
  allow({ ...allowed, addForms: false })
  await until(() => !page.permissions.value.addForms)
  allow(allowed)
  await until(() => page.permissions.value.addForms)

  await page.accounts.signOut()
  expect([page.business.value, page.teamCollaborators.value, page.role.value]).toEqual([
    undefined,
    undefined,
    undefined,
  ])
})

test('merges the documents of several subscriptions, and shares a subscription with equal arguments', async () => {
  const { subscribe, Clients } = await signedIn()
  const id = clientId(3)
  const one = effectScope()
  const full = one.run(() => subscribe('clientProfileByID', () => [id]))!
  const list = scope.run(() => subscribe('clientsAssigned', () => [1000]))!
  await until(() => full.ready && list.ready)
  expect(Clients.findOne(id)?.personalData.phone).toBeDefined()
  const ofTeam = { 'subscriptionData.professionalId': PROFESSIONAL }
  const active = db.Clients.find({ ...ofTeam, 'subscriptionData.archived': { $ne: true } })
  expect(new Set(list.find(Clients).map(({ _id }) => _id))).toEqual(new Set(active.map(({ _id }) => _id)))
  const again = scope.run(() => subscribe('clientsAssigned', () => [1000]))!
  expect(again.ready).toBe(true)

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  one.stop()
  vi.advanceTimersByTime(10_000)
  vi.useRealTimers()
  expect(Clients.findOne(id)?.personalData.name).toBeDefined()
  expect(Clients.findOne(id)?.personalData.phone).toBeUndefined()
})

test('keeps the old documents until the documents for the newest arguments have arrived', async () => {
  const { subscribe, Clients } = await signedIn()
  const chosen = ref<string | undefined>(clientId(1))
  const page = scope.run(() =>
    subscribe('clientProfileByID', () => (chosen.value ? [chosen.value] : undefined)),
  )!
  const shown = () => page.find(Clients).map(({ _id }) => _id)
  await until(() => page.ready)

  const seen: string[][] = []
  scope.run(() => watch(shown, ids => seen.push(ids), { flush: 'sync' }))
  chosen.value = clientId(2)
  expect(page.ready).toBe(false)
  await nextTick()
  chosen.value = clientId(4)
  await nextTick()
  expect(shown()).toEqual([clientId(1)])
  await until(() => page.ready)
  expect(shown()).toEqual([clientId(4)])
  expect(seen.flat()).not.toContain(clientId(2))

  chosen.value = undefined
  await nextTick()
  expect([page.ready, shown()]).toEqual([false, []])
})

test('requests only the new rows when a list grows, and keeps all rows up to date', async () => {
  const { subscribe, Clients } = await signedIn()
  const limit = ref(3)
  const list = scope.run(() => subscribe('clientsAssigned', () => [limit.value]))!
  await until(() => list.ready)
  const arrived: string[] = []
  sockets.at(-1)!.on('message', data => {
    const message = decode(String(data)) as ServerMessage
    if (message.type === 'documents') arrived.push(...message.put.map(({ _id }) => _id))
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  limit.value = 5
  await until(() => list.ready)
  vi.advanceTimersByTime(10_000)
  vi.useRealTimers()
  const ids = list.find(Clients).map(({ _id }) => _id)
  expect(ids).toHaveLength(5)
  expect(arrived).toEqual(ids.slice(3))
  expect(list.count('clientsAllCount')).toBeGreaterThan(5)

  transaction(() => db.Clients.change(ids[0]!, client => (client.personalData.name = 'Renamed')))
  await until(() => list.find(Clients).some(({ personalData }) => personalData.name === 'Renamed'))
})

test('removes unused documents, also if the documents of the next subscription never arrived', async () => {
  const { subscribe, Clients } = await signedIn()
  const chosen = ref(clientId(1))
  const screen = effectScope()
  const page = screen.run(() => subscribe('clientProfileByID', () => [chosen.value]))!
  await until(() => page.ready)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  chosen.value = clientId(2)
  await nextTick()
  screen.stop()
  vi.advanceTimersByTime(20_000)
  vi.useRealTimers()
  expect(Clients.findOne(clientId(1))).toBeUndefined()
})

test('keeps the old documents after a lost connection until the new ones have arrived', async () => {
  const { subscribe, Clients, connection, reconnect, professional } = await signedIn()
  const list = scope.run(() => subscribe('clientsAssigned', () => [1000]))!
  await until(() => list.ready)
  const count = list.find(Clients).length

  breakConnection()
  await until(() => connection.state.value === 'offline')
  tag(5, ['while away'])
  const gone = db.Clients.findOne(clientId(6))!
  transaction(() => db.Clients.remove(gone._id))
  expect(list.find(Clients)).toHaveLength(count)

  let fewest = count
  scope.run(() =>
    watch(
      () => list.find(Clients).length,
      now => (fewest = Math.min(fewest, now)),
      { flush: 'sync' },
    ),
  )
  reconnect()
  await until(() => Clients.findOne(clientId(5))?.tags?.[0] === 'while away' && !Clients.findOne(gone._id))
  expect([fewest, list.find(Clients).length]).toEqual([count - 1, count - 1])
  expect(professional.value?._id).toBe(PROFESSIONAL)
  transaction(() => db.Clients.insert(gone))
})

test.each(['a new connection', 'another use'])('%s repeats a refused subscription', async how => {
  const { subscribe, connection, reconnect } = await signedIn(STRANGER)
  const open = () => scope.run(() => subscribe('clientProfileByID', () => ['strangerClient']))!
  const professional = db.Professionals.findOne('strangerProfessional')!
  transaction(() => db.Professionals.remove(professional._id))
  const client = open()
  await until(() => client.error)
  transaction(() => db.Professionals.insert(professional))
  if (how === 'another use') open()
  else {
    breakConnection()
    await until(() => connection.state.value === 'offline')
    reconnect()
  }
  await until(() => client.ready)
})

test('resumes a stored sign-in after a reload, until the server revokes the sign-in', async () => {
  const before = await signedIn()
  before.sessionKey('draft', { keep: 'account' }).set('mine')

  const page = await startPage()
  const hook = vi.fn()
  page.accounts.onSignIn(hook)
  expect(page.isRole('professional,collaborator')).toBe(true)
  expect(page.sessionKey('draft', { keep: 'account' }).value).toBe('mine')
  expect(hook).toHaveBeenCalledTimes(1)

  const signedOut = new Promise<void>(resolve => page.accounts.onSignOut(() => resolve()))
  transaction(() => db.Tokens.find().forEach(({ _id }) => db.Tokens.remove(_id)))
  await signedOut
  expect(page.accounts.userId.value).toBeUndefined()
  expect(page.sessionKey('draft', { keep: 'account' }).value).toBeUndefined()
  expect((await startPage()).accounts.userId.value).toBeUndefined()
})

test('signs in and out when another window does', async () => {
  const { accounts, role } = await startPage()
  const tell = (newValue: string | null) =>
    window.dispatchEvent(new window.StorageEvent('storage', { key: 'signIn', newValue }))
  const userId = db.Users.findOne({ email: ACCOUNTS.client })!._id
  tell(JSON.stringify({ userId, token: issueToken(userId) }))
  await until(() => accounts.userId.value)
  expect(role.value).toBe('client')
  tell(null)
  expect([accounts.userId.value, role.value]).toEqual([undefined, undefined])
})

test('ends the sign-in on the next connection after an offline sign-out, and keeps the next user signed in', async () => {
  const signInsOf = (email: string) => db.Tokens.count({ userId: db.Users.findOne({ email })!._id })
  transaction(() => db.Tokens.find().forEach(({ _id }) => db.Tokens.remove(_id)))
  const { accounts, connection } = await signedIn(ACCOUNTS.client)
  window.dispatchEvent(new window.Event('offline'))
  expect(connection.state.value).toBe('offline')
  await accounts.signOut()
  expect(signInsOf(ACCOUNTS.client)).toBe(1)

  const next = await signedIn(ACCOUNTS.professional)
  await vi.waitFor(() => expect(signInsOf(ACCOUNTS.client)).toBe(0))
  await next.callQuietly('addPlayerId', { playerId: 'stays' })
  expect(signInsOf(ACCOUNTS.professional)).toBe(1)
  expect(localStorage.getItem('signOuts')).toBeNull()
})
