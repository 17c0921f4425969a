import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { callWithId, callQuietly } from '@/core/connection'
import { draftsOf } from '.'

vi.mock('@/core/connection', () => ({
  callWithId: vi.fn(),
  callQuietly: vi.fn(async () => []),
  inForeground: (answer: unknown) => answer,
}))

interface Note {
  readonly place: string
  readonly text: string
}
let notes: ReturnType<typeof draftsOf<Note>>
let lastKind = 0

/** The names of the locks in the simulated `navigator.locks`. */
const held = new Set<string>()
const locks = {
  query: async () => ({ held: [...held].map(name => ({ name })) }),
  async request(name: string, _options: object, hold: (lock: object | null) => unknown) {
    if (held.has(name)) return hold(null)
    held.add(name)
    await hold({ name })
    held.delete(name)
  },
}
beforeEach(() => {
  notes = draftsOf<Note>(`note${++lastKind}-`)
  vi.stubGlobal('navigator', { locks })
})
afterEach(() => {
  vi.unstubAllGlobals()
  held.clear()
})

const unfinishedTexts = async () => (await notes.left(() => true)).map(({ draft }) => draft.text)

it('stores one draft per thing and window, and offers only those that are not open', async () => {
  const [first, same, other] = [await notes.open('a'), await notes.open('a'), await notes.open('b')]
  first.store({ place: 'a', text: 'Uno' })
  same.store({ place: 'a', text: 'Dos' })
  other.store({ place: 'b', text: 'Tres' })
  expect(await unfinishedTexts()).toEqual([])

  first.leave()
  other.leave()
  expect((await unfinishedTexts()).sort()).toEqual(['Tres', 'Uno'])
  expect((await notes.open('a')).left?.text).toBe('Uno')
})

it('does not offer a draft that the server has processed, even if the response was lost', async () => {
  const draft = await notes.open('new')
  draft.store({ place: 'new', text: 'Uno' })
  void draft.call('checkVersion')
  draft.leave()
  const [sentAs] = vi.mocked(callWithId).mock.lastCall!
  expect(await unfinishedTexts()).toEqual(['Uno'])

  vi.mocked(callQuietly).mockResolvedValueOnce([sentAs])
  expect(await unfinishedTexts()).toEqual([])
})

it('repeats a call with the same id if the draft is unchanged, and with a new id if it has changed', async () => {
  const draft = await notes.open('new')
  const send = async (text: string) => {
    draft.store({ place: 'new', text })
    await draft.call('checkVersion')
    return vi.mocked(callWithId).mock.lastCall![0]
  }
  const first = await send('Uno')
  expect(await send('Uno')).toBe(first)
  expect(await send('Dos')).not.toBe(first)
})
