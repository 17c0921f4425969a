import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { CalEvents, Clients, fileLink, Images, Notes } from '.'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { computed, effect, effectScope, nextTick, reactive, watch } from 'vue'
import type { Client } from '@/both/contract/clients'
import { Query, type Stored } from '@/both/query'
import { isEqual, type FindOptions, type Selector } from '@/both/selector'
import type { Tables } from '@/both/tables'
import { batch, deliver, endPrediction, predict, tables, endSubscription } from './cache'

setFlagsFromString('--expose-gc')
const collectGarbage = async () => {
  for (let round = 0; round < 3; round++) {
    await new Promise(resolve => setTimeout(resolve, 5))
    runInNewContext('gc')()
  }
  await new Promise(resolve => setTimeout(resolve, 5))
}

/**
 * Returns a function for random whole numbers that are smaller than `below`. The same seed leads to the same numbers.
 */
const randomNumbers = (seed: number) => (below: number) => (seed = (seed * 48271) % 2147483647) % below

const clientOf = (_id: string, name = _id, more: object = {}) => ({
  _id,
  personalData: { name },
  subscriptionData: { professionalId: 'p' },
  ...more,
})
const namesOf = (clients: readonly Client[]) => clients.map(client => client.personalData.name)

let scope = effectScope()
afterEach(() => {
  scope.stop()
  scope = effectScope()
  for (const subscription of [1, 2, 3]) endSubscription(subscription)
  vi.unstubAllGlobals()
})

describe('subscriptions that share documents', () => {
  it('combine their fields at every depth, but not the entries of lists', () => {
    deliver(1, 'Clients', [{ _id: 'a', personalData: { name: 'Ana' }, tags: ['x', 'y'] } as never], [])
    deliver(
      2,
      'Clients',
      [
        {
          _id: 'a',
          personalData: { email: 'ana@example.com' },
          tags: ['z'],
        } as never,
      ],
      [],
    )
    expect(Clients.findOne('a')).toEqual({
      _id: 'a',
      personalData: { name: 'Ana', email: 'ana@example.com' },
      tags: ['z'],
    })
  })

  it('keep a document as long as one of them includes it', () => {
    deliver(1, 'Clients', [clientOf('a')], [])
    deliver(2, 'Clients', [clientOf('a'), clientOf('b')], [])
    endSubscription(2)
    expect(namesOf(Clients.find())).toEqual(['a'])
    deliver(1, 'Clients', [], ['a'])
    expect(Clients.findOne('a')).toBeUndefined()
  })
})

describe('live queries', () => {
  /** Runs a query in an effect, and records every result. */
  const follow = <T>(read: () => T) => {
    const results: T[] = []
    scope.run(() => effect(() => void results.push(read())))
    return results
  }

  it('run again only when their result has changed', () => {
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

  it('do not run an effect again if its fields have not changed', () => {
    deliver(1, 'Clients', [clientOf('a', 'Ana', { tags: ['x'] })], [])
    const results = follow(() => Clients.find({}, { fields: { personalData: 1 } }))
    deliver(1, 'Clients', [clientOf('a', 'Ana', { tags: ['y'] })], [])
    expect(results).toHaveLength(1)
  })

  it('run an effect once for all changes of a batch', async () => {
    const seen = vi.fn()
    const stop = watch(() => Clients.findOne('a')?.personalData.name, seen, {
      flush: 'sync',
    })
    batch(() => {
      deliver(1, 'Clients', [clientOf('a', 'one')], [])
      deliver(1, 'Clients', [clientOf('a', 'two')], [])
    })
    await nextTick()
    expect(seen.mock.calls.map(([name]) => name)).toEqual(['two'])
    stop()
  })

  it('return the same as a new query after any changes, and do not run effects without a change', () => {
    const random = randomNumbers(7)
    const someEvent = () => ({
      _id: `e${random(60)}`,
      type: `t${random(3)}`,
      rank: random(20) || NaN,
      hidden: random(2),
    })
    const questions: [Selector, FindOptions][] = [
      [{}, {}],
      [{ type: 't1' }, { sort: { rank: 1 }, skip: 2, limit: 5 }],
      [{ rank: { $gte: 5 } }, { sort: { type: -1, rank: -1 }, fields: { type: 1 } }],
      [{ _id: { $in: ['e1', 'e2', 'e3'] } }, { fields: { hidden: 0 } }],
    ]
    const results = questions.map(([selector, options]) => follow(() => CalEvents.find(selector, options)))
    for (let round = 0; round < 400; round++) {
      const count = random(50) ? 1 + random(3) : 40
      batch(() => {
        for (let index = 0; index < count; index++) deliver(1 + random(2), 'CalEvents', [someEvent()], [])
        deliver(1 + random(2), 'CalEvents', [], [`e${random(60)}`, `e${random(60)}`])
      })
      questions.forEach(([selector, options], at) => {
        expect(results[at]!.at(-1)).toEqual(new Query(tables.CalEvents.store, selector, options).answer())
      })
    }
    for (const result of results) {
      const repeated = result.filter((documents, at) => at && isEqual(documents, result[at - 1]))
      expect(repeated.length).toBeLessThan(10)
    }
  })

  it('are removed together with the effects that read them, and not before', async () => {
    const size = () => (tables.Clients as unknown as { queries: { size: number } }).queries.size
    const watched = computed(() => namesOf(Clients.find({ 'personalData.name': { $ne: 'x' } })))
    const results = follow(() => watched.value)
    await collectGarbage()
    const before = size()
    for (let letter = 0; letter < 50; letter++) {
      const screen = effectScope()
      screen.run(() => effect(() => Clients.find({ 'personalData.name': `typed ${letter}` })))
      screen.stop()
    }
    await collectGarbage()
    expect(size()).toBe(before)
    deliver(1, 'Clients', [clientOf('new')], [])
    expect(results).toEqual([[], ['new']])
  })
})

it('distinguishes similar queries, and finds nothing for an undefined id', () => {
  const at = new Date(0)
  deliver(
    1,
    'Notes',
    [
      { _id: 'a', at, limit: 1 },
      { _id: 'b', at: at.toISOString() },
    ] as object[] as Stored[],
    [],
  )
  const idsOf = (...question: Parameters<typeof Notes.find>) => Notes.find(...question).map(({ _id }) => _id)
  expect(idsOf({ at })).toEqual(['a'])
  expect(idsOf({ at: at.toISOString() })).toEqual(['b'])
  expect(idsOf({ limit: 1 })).toEqual(['a'])
  expect(idsOf({}, { limit: 1, sort: { _id: -1 } })).toEqual(['b'])
  expect([Notes.findOne(undefined), Notes.findOne()?._id]).toEqual([undefined, 'a'])
})

describe('predictions', () => {
  it('replace the delivered documents until the prediction ends', () => {
    deliver(1, 'Clients', [clientOf('a', 'before')], [])
    predict(7, ({ Clients: writable }) => {
      writable.change('a', draft => void (draft.personalData.name = 'predicted'))
      writable.insert(clientOf('b', 'new'))
    })
    expect(namesOf(Clients.find())).toEqual(['predicted', 'new'])
    deliver(1, 'Clients', [clientOf('a', 'answered')], [])
    expect(Clients.findOne('a')?.personalData.name).toBe('predicted')
    predict(8, ({ Clients: writable }) =>
      writable.change('a', draft => void (draft.personalData.name = 'newest')),
    )
    expect(Clients.findOne('a')?.personalData.name).toBe('newest')
    endPrediction(8)
    expect(Clients.findOne('a')?.personalData.name).toBe('predicted')
    endPrediction(7)
    expect(namesOf(Clients.find())).toEqual(['answered'])
  })
})

describe('predicted methods', () => {
  it('do not share objects with the form that provides the arguments', () => {
    const form = reactive({ text: 'x', parts: { tags: ['a'] } })
    predict(8, ({ Notes: writable }) => void writable.insert({ _id: 'n', ...form }))
    form.parts.tags.push('b')
    expect(Notes.findOne('n')!.parts.tags).toEqual(['a'])
    endPrediction(8)
  })

  it('do not run the effect again that has called the method', () => {
    deliver(1, 'Notes', [{ _id: 'a', read: false } as Stored], [])
    const body = vi.fn(({ Notes: writable }: Tables) => {
      if (!writable.findOne('a')!.read) writable.change('a', draft => void (draft.read = true))
    })
    scope.run(() => effect(() => predict(9, body)))
    endPrediction(9)
    expect(body).toHaveBeenCalledTimes(1)
  })
})

it('adds the address of the file to file documents', () => {
  vi.stubGlobal('location', { origin: 'https://app.example' })
  const file = {
    _id: 'f',
    extension: 'png',
    versions: {
      original: { extension: 'png' },
      thumbnail: { extension: 'webp' },
    },
    _downloadRoute: '/cdn/storage',
    _collectionName: 'Images',
  }
  deliver(1, 'Images', [file], [])
  const image = Images.findOne('f')!
  expect(image.link).toBe('https://app.example/cdn/storage/Images/f/original/f.png')
  expect(fileLink(image, 'thumbnail')).toBe('https://app.example/cdn/storage/Images/f/thumbnail/f.webp')
  expect(fileLink(image, 'large')).toBe('https://app.example/cdn/storage/Images/f/large/f.png')
})

it('returns documents that cannot be changed', () => {
  deliver(1, 'Clients', [clientOf('a', 'Ana', { tags: ['x'] })], [])
  expect(() => Clients.findOne('a')!.tags!.push('y')).toThrow()
})
