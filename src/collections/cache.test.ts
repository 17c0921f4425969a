import { afterEach, describe, expect, it, vi } from 'vitest'
import { computed, effect, effectScope, nextTick, watch } from 'vue'
import type { Client } from '@/both/contract/core'
import { batch, deliver, endPrediction, predict, tables, withdraw } from './cache'
import { Clients } from '.'

const clientOf = (_id: string, name = _id, more: object = {}) => ({
  _id,
  personalData: { name },
  subscriptionData: { professionalId: 'p' },
  ...more,
})
const namesOf = (clients: readonly Client[]) => clients.map(client => client.personalData.name)

vi.useFakeTimers()
let scope = effectScope()
afterEach(() => {
  scope.stop()
  scope = effectScope()
  for (const subscription of [1, 2, 3]) withdraw(subscription)
})

describe('subscriptions that share documents', () => {
  it('show the union of their fields at every depth, a list as one value', () => {
    deliver(1, 'Clients', [{ _id: 'a', personalData: { name: 'Ana' }, tags: ['x', 'y'] } as never], [])
    deliver(
      2,
      'Clients',
      [{ _id: 'a', personalData: { email: 'ana@example.com' }, tags: ['z'] } as never],
      [],
    )
    expect(Clients.findOne('a')).toEqual({
      _id: 'a',
      personalData: { name: 'Ana', email: 'ana@example.com' },
      tags: ['z'],
    })
  })

  it('keep a document as long as one of them holds it', () => {
    deliver(1, 'Clients', [clientOf('a')], [])
    deliver(2, 'Clients', [clientOf('a'), clientOf('b')], [])
    withdraw(2)
    expect(namesOf(Clients.find())).toEqual(['a'])
    deliver(1, 'Clients', [], ['a'])
    expect(Clients.findOne('a')).toBeUndefined()
  })
})

describe('live queries', () => {
  /** Runs a query in an effect and notes every result. */
  const follow = <T>(read: () => T) => {
    const results: T[] = []
    scope.run(() => effect(() => void results.push(read())))
    return results
  }

  it('run again when their result has changed, and only then', () => {
    deliver(
      1,
      'Clients',
      ['d', 'b', 'c'].map(id => clientOf(id)),
      [],
    )
    const results = follow(() =>
      namesOf(Clients.find({ tags: null }, { sort: { 'personalData.name': 1 }, limit: 2 })),
    )
    deliver(1, 'Clients', [clientOf('z'), clientOf('e', 'e', { tags: ['x'] })], [])
    expect(results).toEqual([['b', 'c']])
    deliver(1, 'Clients', [clientOf('a')], ['b'])
    expect(results.slice(1)).toEqual([['a', 'c']])
    deliver(1, 'Clients', [clientOf('d', '0')], [])
    expect(results.at(-1)).toEqual(['0', 'a'])
  })

  it('leave an effect alone whose fields have not changed', () => {
    deliver(1, 'Clients', [clientOf('a', 'Ana', { tags: ['x'] })], [])
    const results = follow(() => Clients.find({}, { fields: { personalData: 1 } }))
    deliver(1, 'Clients', [clientOf('a', 'Ana', { tags: ['y'] })], [])
    expect(results).toHaveLength(1)
  })

  it("wake a document's readers once for changes that belong together", async () => {
    const seen = vi.fn()
    const stop = watch(() => Clients.findOne('a')?.personalData.name, seen, { flush: 'sync' })
    batch(() => {
      deliver(1, 'Clients', [clientOf('a', 'one')], [])
      deliver(1, 'Clients', [clientOf('a', 'two')], [])
    })
    await nextTick()
    expect(seen.mock.calls.map(([name]) => name)).toEqual(['two'])
    stop()
  })

  it('are forgotten when nobody asks any more, and go on where somebody does', () => {
    const size = () => (tables.Clients as unknown as { queries: Map<string, unknown> }).queries.size
    const watched = computed(() => namesOf(Clients.find({ 'personalData.name': { $ne: 'x' } })))
    follow(() => watched.value)
    const before = size()
    for (let letter = 0; letter < 50; letter++) Clients.find({ 'personalData.name': `typed ${letter}` })
    vi.advanceTimersByTime(200_000)
    expect(size()).toBeLessThanOrEqual(before)
    deliver(1, 'Clients', [clientOf('new')], [])
    expect(watched.value).toEqual(['new'])
    scope.stop()
    vi.advanceTimersByTime(200_000)
    expect(size()).toBe(0)
  })
})

describe('predictions', () => {
  it('lie above the delivered documents and give way to them', () => {
    deliver(1, 'Clients', [clientOf('a', 'before')], [])
    predict(7, ({ Clients: writable }) => {
      writable.change('a', draft => void (draft.personalData.name = 'predicted'))
      writable.insert(clientOf('b', 'new'))
    })
    expect(namesOf(Clients.find())).toEqual(['predicted', 'new'])
    deliver(1, 'Clients', [clientOf('a', 'answered')], [])
    expect(Clients.findOne('a')?.personalData.name).toBe('predicted')
    endPrediction(7)
    expect(namesOf(Clients.find())).toEqual(['answered'])
  })
})

it('hands out documents that nobody can change', () => {
  deliver(1, 'Clients', [clientOf('a', 'Ana', { tags: ['x'] })], [])
  expect(() => Clients.findOne('a')!.tags!.push('y')).toThrow()
})
