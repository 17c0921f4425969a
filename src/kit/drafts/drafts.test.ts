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

/** A minimal `navigator.locks`: a claim of another window is a lock that is held. */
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

const textsLeft = async () => (await notes.left(() => true)).map(({ draft }) => draft.text)

it('stores one draft per thing and window, and offers only those that are not open', async () => {
  const [first, same, other] = [await notes.open('a'), await notes.open('a'), await notes.open('b')]
  first.keep({ place: 'a', text: 'Uno' })
  same.keep({ place: 'a', text: 'Dos' })
  other.keep({ place: 'b', text: 'Tres' })
  expect(await textsLeft()).toEqual([])

  first.leave()
  other.leave()
  expect((await textsLeft()).sort()).toEqual(['Tres', 'Uno'])
  expect((await notes.open('a')).left?.text).toBe('Uno')
})

it('does not offer a draft that the server has processed, even if the response was lost', async () => {
  const writing = await notes.open('new')
  writing.keep({ place: 'new', text: 'Uno' })
  void writing.call('checkVersion')
  writing.leave()
  const [sentAs] = vi.mocked(callWithId).mock.lastCall!
  expect(await textsLeft()).toEqual(['Uno'])

  vi.mocked(callQuietly).mockResolvedValueOnce([sentAs])
  expect(await textsLeft()).toEqual([])
})

it('repeats a call with the same id if the draft is unchanged, and with a new id if it has changed', async () => {
  const writing = await notes.open('new')
  const send = async (text: string) => {
    writing.keep({ place: 'new', text })
    await writing.call('checkVersion')
    return vi.mocked(callWithId).mock.lastCall![0]
  }
  const first = await send('Uno')
  expect(await send('Uno')).toBe(first)
  expect(await send('Dos')).not.toBe(first)
})
