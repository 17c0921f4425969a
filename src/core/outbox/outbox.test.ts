// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import type { CallOptions, ConnectionState, UploadRequest } from '../connection/adapter'
import { ANSWER, type Waiting } from './waiting'

/** The calls and files that the server has received, in this order. `window` is the number of the sending window. */
let received: { window: number; id?: string; text: string }[]
/** Waits longer than the default of one second, because the tests may run on a busy computer. */
const untilReceived = (...texts: string[]) =>
  vi.waitFor(() => expect(received.map(({ text }) => text)).toEqual(texts))
/** How the server answers a call with this text. */
let answer: (text: string) => unknown
/** The code with which the server refuses a call with this text. */
let refusalOf: (text: string) => string | undefined

/** Simulates `navigator.locks` for all windows. A new owner can take over the lock with `steal`. */
const createLocks = () => {
  let lose: (() => void) | undefined
  const queue: (() => void)[] = []
  const request = (_name: string, { steal, signal }: LockOptions, hold: () => Promise<void>) =>
    new Promise<void>((resolve, reject) => {
      const fail = () => reject(new DOMException('The lock was taken over', 'AbortError'))
      const begin = () => {
        lose = fail
        void hold().then(() => {
          resolve()
          if (lose !== fail) return
          lose = undefined
          queue.shift()?.()
        })
      }
      signal?.addEventListener('abort', () => {
        if (queue.includes(begin)) queue.splice(queue.indexOf(begin), 1)
      })
      if (steal) lose?.()
      if (steal || !lose) begin()
      else queue.push(begin)
    })
  return { request }
}

/** The functions that close the open windows. */
let windows: (() => void)[]
beforeEach(() => {
  indexedDB = new IDBFactory()
  received = []
  answer = () => undefined
  refusalOf = () => undefined
  windows = []
  vi.stubGlobal('navigator', { locks: createLocks() })
})
afterEach(() => {
  for (const close of windows) close()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** Opens the page in a new window of the same browser, as after a reload. */
const openWindow = async ({ userId = 'ana', state = 'online' as ConnectionState } = {}) => {
  localStorage.setItem('signIn', JSON.stringify({ userId, token: 'token' }))
  const connectionState = shallowRef(state)
  const window = windows.length
  vi.resetModules()
  const { Refused } = await import('@/both/messages')
  const take = (id: string | undefined, text: string) => {
    received.push({ window, id, text })
    const code = refusalOf(text)
    if (code) throw new Refused(code, 'This was deleted')
    return answer(text)
  }
  // The server remembers the ids of other calls only for a day.
  const idOf = (id: string, { fromOutbox }: CallOptions) => (fromOutbox ? id : undefined)
  vi.doMock('../connection/server', () => ({
    server: {
      state: connectionState,
      reconnect() {},
      subscribe: () => () => {},
      call: async (_name: string, [{ note }]: [{ note: string }], id: string, options: CallOptions) =>
        take(idOf(id, options), note),
      upload: async ({ id, file }: UploadRequest) => take(id, await file.text()),
    },
  }))
  const { enterAccount, leaveAccount, loadSession, sessionKey } = await import('../session')
  await loadSession()
  const { accounts } = await import('../connection')
  const { followOutbox, waiting } = await import('./waiting')
  const { readContent, readEntries } = await import('./storedEntries')
  let outbox: Promise<typeof import('.')> | undefined
  followOutbox()
  const close = () => void (accounts.userId.value = undefined)
  windows.push(close)
  return {
    connectionState,
    sessionKey,
    waiting,
    readContent,
    /** Closes the window once the browser has stored the waiting entries. */
    async close() {
      await vi.waitFor(async () => expect(await readEntries(userId)).toHaveLength(waiting.length))
      close()
    },
    /** Signs this user in, and the former user out. */
    async signIn(userId: string) {
      close()
      leaveAccount()
      await enterAccount(userId)
      accounts.userId.value = userId
    },
    loadOutbox: () => (outbox ??= import('.')),
    async send(note: string, more: Partial<Sending> = {}) {
      const { send } = await this.loadOutbox()
      return send({ place: 'chat', call: callOf(note), summary: note, ...more })
    },
  }
}
type Sending = Parameters<typeof import('.').send>[0]
const callOf = (note: string) => ({ name: 'addNote', args: [{ note, client: 'ben' }] }) as const
const summaries = ({ waiting }: { waiting: readonly Waiting[] }) => waiting.map(({ summary }) => summary)
const photoOf = (content: string) => {
  const file = { id: `id of ${content}`, collection: 'Images', name: 'a.png', meta: {} } as const
  return { ...file, content: new Blob([content]) }
}

test('sends entries after a reload, in order, with their files, and only once', async () => {
  const page = await openWindow({ state: 'offline' })
  const photo = photoOf('photo')
  await page.send('one', { files: [photo] })
  const canceled = await page.send('not this', { files: [photoOf('other photo')] })
  canceled.takeBack()
  for (const text of ['two', 'three']) await page.send(text)
  await page.close()
  expect(received).toEqual([])

  const later = await openWindow()
  await untilReceived('photo', 'one', 'two', 'three')
  await later.close()
  expect(await later.readContent(photo), 'the photo is deleted from the device').toBeUndefined()

  const { stored, outcome } = await (await openWindow()).send('four')
  await outcome
  // Another window may tell late about an entry that was already sent.
  const otherWindow = new BroadcastChannel('outbox ana')
  const next = { ...stored, id: 'next', call: callOf('five') }
  for (const put of [stored, next]) otherWindow.postMessage({ put })
  await untilReceived('photo', 'one', 'two', 'three', 'four', 'five')
  otherWindow.close()
})

test.each([
  ['before the answer', undefined],
  ['after the server had signed the user out', 'signedOut'],
])('sends everything again with the same ids if the page was closed %s', async (_when, code) => {
  vi.spyOn(console, 'error').mockReturnValue()
  const last = 'prepared'
  answer = text => (text === last ? new Promise(() => {}) : { note: last })
  const page = await openWindow()
  refusalOf = text => {
    if (text !== last) return undefined
    // Otherwise, this window would send everything again after a second.
    page.connectionState.value = 'offline'
    return code
  }
  const calls = { before: callOf('prepare'), call: { name: 'addNote', args: [ANSWER as never] } } as const
  await page.send('', { ...calls, files: [photoOf('photo')] })
  const all = ['photo', 'prepare', last]
  await untilReceived(...all)
  await page.close()
  await openWindow()
  await untilReceived(...all, ...all)
  const ids = received.flatMap(({ id }) => id ?? [])
  expect(ids.slice(3)).toEqual(ids.slice(0, 3))
  expect(new Set(ids).size).toBe(3)
})

test('sends entries with the same place one after the other, and others at the same time', async () => {
  const finish: Record<string, () => void> = {}
  answer = text => new Promise<void>(resolve => (finish[text] = resolve))
  const page = await openWindow()
  for (const text of ['one', 'two']) await page.send(text)
  await page.send('elsewhere', { place: 'other chat' })
  await untilReceived('one', 'elsewhere')
  finish.one!()
  await untilReceived('one', 'elsewhere', 'two')
})

test('does not send an entry that was canceled during the upload of its file', async () => {
  let finishUpload = () => {}
  answer = text => text === 'photo' && new Promise<void>(resolve => (finishUpload = resolve))
  const page = await openWindow()
  const entry = await page.send('not this', { files: [photoOf('photo')] })
  await untilReceived('photo')
  entry.takeBack()
  finishUpload()
  await page.send('one')
  await untilReceived('photo', 'one')
})

test('keeps a refused entry and its followers until the user tries again or cancels it', async () => {
  refusalOf = text => (text.startsWith('result') ? 'gone' : undefined)
  const page = await openWindow()
  for (const number of [1, 2]) {
    const { id } = await page.send(`result ${number}`)
    await page.send(`photo ${number}`, { follows: id })
  }
  await page.send('message')
  await untilReceived('result 1', 'result 2', 'message')
  await page.close()

  refusalOf = () => undefined
  const later = await openWindow()
  await vi.waitFor(() => expect(summaries(later)).toEqual(['result 1', 'photo 1', 'result 2', 'photo 2']))
  later.waiting[2]!.takeBack()
  expect(summaries(later)).toEqual(['result 1', 'photo 1'])
  later.waiting[0]!.tryNow()
  await untilReceived('result 1', 'result 2', 'message', 'result 1', 'photo 1')
  await vi.waitFor(() => expect(later.waiting).toEqual([]))
})

test('shows the entries in every window, but sends them only from the newest one that is open', async () => {
  const first = await openWindow({ state: 'offline' })
  await first.send('one')
  const second = await openWindow()
  await untilReceived('one')
  await vi.waitFor(() => expect(first.waiting).toEqual([]))

  second.connectionState.value = 'offline'
  first.connectionState.value = 'online'
  for (const text of ['two', 'not this']) await first.send(text, { files: [photoOf(`photo of ${text}`)] })
  await vi.waitFor(() => expect(summaries(second)).toEqual(['two', 'not this']))
  second.waiting[1]!.takeBack()
  await vi.waitFor(() => expect(summaries(first)).toEqual(['two']))
  second.connectionState.value = 'online'
  await untilReceived('one', 'photo of two', 'two')
  await vi.waitFor(() => expect(first.waiting).toEqual([]))

  await second.close()
  await first.send('three')
  await untilReceived('one', 'photo of two', 'two', 'three')
  expect(received.map(({ window }) => window)).toEqual([1, 1, 1, 0])
})

test('sends the entries of an account only while this account is signed in', async () => {
  const anas = await openWindow({ state: 'offline' })
  await anas.send('from Ana')
  await anas.close()
  expect(anas.waiting, 'the next user of this page does not see them').toEqual([])
  const shared = await openWindow({ state: 'offline' })
  await shared.loadOutbox()
  // The page is still reading the entries of Ana from the device.
  await shared.signIn('ben')
  await shared.send('from Ben')
  shared.connectionState.value = 'online'
  await untilReceived('from Ben')
  await openWindow()
  await untilReceived('from Ben', 'from Ana')
})

test.each<[what: string, left: string | undefined, act: (entry: Waiting, change: () => void) => void]>([
  ['clears a draft once the server has its data', undefined, () => {}],
  ['keeps a draft that was changed after sending', 'changed', (_entry, change) => change()],
  ['keeps a draft if the user cancels the entry', 'typed', entry => entry.takeBack()],
])('%s', async (_what, left, act) => {
  const page = await openWindow({ state: 'offline' })
  const [draft, count] = ['draft', 'count'].map(name => page.sessionKey<unknown>(name, { keep: 'account' }))
  draft!.set('typed')
  count!.set(1)
  const entry = await page.send('workout', { holds: ['draft'], countedBy: 'count' })
  act(entry, () => {
    draft!.set('changed')
    count!.set(2)
  })
  page.connectionState.value = 'online'
  await vi.waitFor(() => expect(page.waiting).toEqual([]))
  expect(draft!.value).toBe(left)
})

test('tells a form whether its data has arrived, and returns the data to the form if not', async () => {
  const page = await openWindow()
  const { hasArrived } = await page.loadOutbox()
  expect(await hasArrived(await page.send('one'))).toBe(true)

  refusalOf = text => (text === 'two' ? 'gone' : undefined)
  const draft = { values: { text: 'two' } }
  const refused = await page.send('two', { returnsTo: { key: 'form', draft }, files: [photoOf('photo')] })
  await expect(hasArrived(refused)).rejects.toThrow('This was deleted')
  expect(page.waiting).toEqual([])
  const form = page.sessionKey<typeof draft>('form', { keep: 'account' })
  await vi.waitFor(() => expect(form.value).toMatchObject({ values: { text: 'two', files: {} } }))

  page.connectionState.value = 'offline'
  expect(await hasArrived(await page.send('three'))).toBe(false)
  expect(summaries(page)).toEqual(['three'])
})
