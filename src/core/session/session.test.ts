// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, reactive, watchEffect } from 'vue'
import type { SessionKey } from '.'

beforeEach(() => {
  indexedDB = new IDBFactory()
  localStorage.clear()
})

/** Starts the page on this device for the signed-in user. */
const startPage = async (userId?: string) => {
  localStorage.setItem('signIn', JSON.stringify(userId && { userId, token: 'token' }) ?? '')
  vi.resetModules()
  const session = await import('./index')
  await session.loadSession()
  return session
}

const drafts = { keep: 'account' } as const
type Key = SessionKey<string>

test('keeps a draft of 3 MB with dates if the page crashes right after storing it', async () => {
  const series = Array.from({ length: 30_000 }, (_, i) => ({
    weight: i,
    done: new Date(i),
    note: 'x'.repeat(60),
  }))
  const before = await startPage('ana')
  before.sessionKey('autoSaveWorkout', drafts).set({ series, missing: undefined })

  const after = await startPage('ana')
  const draft = after.sessionKey<{ series: typeof series }>('autoSaveWorkout', drafts).value!
  expect(draft.series).toHaveLength(30_000)
  expect(draft.series[7]).toEqual(series[7])
  expect(draft.series[7]!.done).toBeInstanceOf(Date)
})

test('keeps separate values for each account, and loads them again at the next sign-in', async () => {
  const { sessionKey, enterAccount, leaveAccount } = await startPage('ana')
  const draft = sessionKey<string>('autoSaveProgram', drafts)
  const team = sessionKey<string[]>('team-collaborators', { ...drafts, endsAtSignOut: true })
  const language = sessionKey<string>('userLang', { keep: 'device' })
  const event = sessionKey<string>('event')
  const rol = sessionKey<string>('rol', { endsAtSignOut: false })
  const values = () => [draft, team, language, event, rol].map(key => key.value)

  draft.set("Ana's")
  team.set([])
  language.set('en')
  event.set('open')
  rol.set('client')
  leaveAccount()
  expect(values()).toEqual([undefined, undefined, 'en', undefined, 'client'])
  await enterAccount('ben')
  expect(draft.value).toBeUndefined()
  draft.set("Ben's")
  leaveAccount()
  await enterAccount('ana')
  expect(values()).toEqual(["Ana's", undefined, 'en', undefined, 'client'])

  const later = await startPage('ben')
  expect(later.sessionKey('autoSaveProgram', drafts).value).toBe("Ben's")
})

test('does not mix the values of two accounts if the second one signs in before the first one is loaded', async () => {
  const { sessionKey, enterAccount, leaveAccount } = await startPage('ana')
  const [draft, note] = ['draft', 'note'].map(name => sessionKey<string>(name, drafts)) as [Key, Key]
  for (const key of [draft, note]) key.set('from Ana')
  leaveAccount()
  const reading = enterAccount('ana')
  leaveAccount()
  await Promise.all([reading, enterAccount('ben')])
  expect([draft.value, note.value]).toEqual([undefined, undefined])

  leaveAccount()
  const readingAgain = enterAccount('ana')
  draft.set('newer')
  await readingAgain
  expect([draft.value, note.value]).toEqual(['newer', 'from Ana'])
})

test('shares changes with the other windows of the same account', async () => {
  const everywhere = { ...drafts, everywhere: true }
  const [first, second, bens] = [await startPage('ana'), await startPage('ana'), await startPage('ben')]
  const valuesIn = (page: typeof first) =>
    ['one', 'two'].map(name => page.sessionKey<string>(name, everywhere).value)
  first.sessionKey<string>('one', everywhere).set('from Ana')
  first.sessionKey<string>('two', everywhere).set('also')
  await vi.waitFor(() => expect(valuesIn(second)).toEqual(['from Ana', 'also']))
  first.sessionKey<string>('two', everywhere).clear()
  await vi.waitFor(() => expect(valuesIn(second)).toEqual(['from Ana', undefined]))
  expect(valuesIn(bens)).toEqual([undefined, undefined])
})

test('stores a value again if the phone has closed the storage in the background', async () => {
  const { sessionKey } = await startPage('ana')
  vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementationOnce(() => {
    throw new DOMException('The database is closed', 'InvalidStateError')
  })
  sessionKey<string>('draft', drafts).set('typed')
  expect((await startPage('ana')).sessionKey('draft', drafts).value).toBe('typed')
})

test('copies and freezes values, and does not trigger watchers if a new value is equal', async () => {
  const { sessionKey } = await startPage()
  const tags = sessionKey<{ list: string[]; since: Date }>('selectedTags')
  const seen: unknown[] = []
  const scope = effectScope()
  scope.run(() => watchEffect(() => seen.push(tags.value)))

  const model = reactive({ list: ['a'], since: new Date(5) })
  tags.set(model)
  model.list.push('b')
  await nextTick()
  expect(tags.value).toEqual({ list: ['a'], since: new Date(5) })
  expect(() => tags.value!.list.push('c')).toThrow()

  tags.set({ list: ['a'], since: new Date(5) })
  await nextTick()
  expect(seen).toHaveLength(2)
  tags.set({ list: ['a'], since: new Date(6) })
  await nextTick()
  expect(seen).toHaveLength(3)
  scope.stop()
})

test('uses a value from setPlain instead of the stored one until a reload, set or clear', async () => {
  const { sessionKey } = await startPage()
  const plan = sessionKey<string[]>('plan', { keep: 'device' })
  plan.set(['kept'])
  plan.setPlain(['plain'])
  plan.set(['kept', 'too'])
  expect(plan.value).toEqual(['kept', 'too'])
  plan.set(['kept'])
  plan.setPlain([])
  expect(plan.value).toEqual([])
  const { sessionKeys } = await startPage()
  const again = sessionKeys<string[]>('pl', { keep: 'device' })('an')
  expect(again.value).toEqual(['kept'])
  again.clear()
  expect(again.value).toBeUndefined()
  expect((await startPage()).sessionKey('plan', { keep: 'device' }).value).toBeUndefined()
})

test('keeps values in memory if the browser forbids storage', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('Forbidden', 'SecurityError')
  })
  vi.stubGlobal(
    'BroadcastChannel',
    class {
      constructor() {
        throw new DOMException('Forbidden', 'SecurityError')
      }
    },
  )
  const { sessionKey, unstoredWork } = await startPage('ana')
  const draft = sessionKey<string>('autoSaveProgram', { ...drafts, isWork: true })
  draft.set('typed')
  await vi.waitFor(() => expect([...unstoredWork]).toEqual(['ana autoSaveProgram']))
  expect(draft.value).toBe('typed')
  vi.unstubAllGlobals()
})

test('reports unsaved work that the browser has no space to store', async () => {
  const { sessionKey, unstoredWork } = await startPage('ana')
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No room', 'QuotaExceededError')
  })
  const draft = sessionKey<string>('draft', { ...drafts, isWork: true })
  sessionKey<string>('layout', drafts).set('wide')
  draft.set('Dear Ben')
  await vi.waitFor(() => expect([...unstoredWork]).toEqual(['ana draft']))
  full.mockRestore()
  draft.set('Dear Ben, hello')
  await vi.waitFor(() => expect(unstoredWork.size).toBe(0))
})
