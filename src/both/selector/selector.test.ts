import { compileFields, compileSelector, compileSort, sortBy, type Selector } from '.'
import { Query } from 'mingo'
import { describe, expect, it } from 'vitest'

/** Returns random numbers from 0 to 1, the same at every run. */
const random = (() => {
  let state = 42
  return () => (state = (state * 48271) % 2147483647) / 2147483647
})()
const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!

const DATES = [new Date(0), new Date(86_400_000)]
const VALUES = [null, false, true, 0, 1, 2, 2.5, '', 'a', 'b', 'ab', ...DATES]
const someValue = (depth = 0): unknown => {
  const kind = random()
  if (depth > 2 || kind < 0.7) return pick(VALUES)
  if (kind > 0.85) return someFields(depth + 1)
  // Creates no lists in lists, and no missing values in the objects of a list, because `mingo` has its own rules for
  // them.
  const full = () => ({ a: pick(VALUES.slice(1)), b: pick(VALUES.slice(1)), c: pick(VALUES.slice(1)) })
  const member: () => unknown = random() < 0.5 ? () => pick(VALUES) : full
  return Array.from({ length: Math.floor(random() * 4) }, member)
}
const someFields = (depth = 0): Record<string, unknown> => {
  const fields: Record<string, unknown> = {}
  for (const key of ['a', 'b', 'c']) if (random() < 0.75) fields[key] = someValue(depth)
  return fields
}

const PATHS = ['a', 'b', 'c', 'a.b', 'b.a', 'c.0', 'b.1.a']
const someCondition = (): unknown => {
  const value = () => pick(VALUES)
  const comparable = () => pick(VALUES.slice(3))
  return pick([
    value,
    () => ({ $eq: value() }),
    () => ({ $ne: value() }),
    () => ({ $in: [value(), value(), value()] }),
    () => ({ $nin: [value(), value()] }),
    () => ({ $gt: comparable() }),
    () => ({ $gte: comparable(), $lt: comparable() }),
    () => ({ $lte: comparable() }),
    () => ({ $exists: random() < 0.5 }),
    () => ({ $not: { $gt: comparable() } }),
    () => ({ $regex: 'a' }),
  ])()
}
/** Conditions for a list as a whole. Only used for fields that are not inside another list. */
const someListCondition = () =>
  pick([
    () => ({ $size: Math.floor(random() * 3) }),
    () => ({ $elemMatch: { $gt: pick(VALUES.slice(3)) } }),
  ])()
const someSelector = (depth = 0): Selector => {
  const group = random()
  if (depth < 2 && group < 0.2)
    return { [pick(['$and', '$or', '$nor'])]: [someSelector(depth + 1), someSelector(depth + 1)] }
  if (group > 0.9) return { [pick(['a', 'b'])]: someListCondition() }
  return Object.fromEntries(
    Array.from({ length: 1 + Math.floor(random() * 2) }, () => [pick(PATHS), someCondition()]),
  )
}

describe('selectors', () => {
  it('match the same documents as another implementation', () => {
    const documents = Array.from({ length: 300 }, (_, index) => ({ _id: `d${index}`, ...someFields() }))
    const differences: unknown[] = []
    for (let round = 0; round < 3000; round++) {
      const selector = someSelector()
      const [ours, theirs] = [compileSelector(selector), new Query(selector as Record<string, never>)]
      const differing = documents.find(document => ours(document) !== theirs.test(document))
      if (differing)
        differences.push({
          selector: JSON.stringify(selector),
          document: JSON.stringify(differing),
          ours: ours(differing),
        })
    }
    expect(differences.slice(0, 12)).toEqual([])
  })

  it.each<[Selector, boolean]>([
    [{ tags: { $all: ['run', 'swim'] } }, true],
    [{ tags: { $all: ['run', 'row'] } }, false],
    [{ status: { $all: ['active'] } }, true],
    [{ vouchers: { $elemMatch: { used: 1, name: 'b' } } }, false],
    [{ vouchers: { $elemMatch: { used: { $gt: 1 }, name: 'b' } } }, true],
    [{ 'vouchers.end': null }, true],
    [{ 'vouchers.used': { $nin: [1, 3] } }, false],
    [{ 'none.deep': { $exists: false } }, true],
  ])('matches lists and missing fields as expected: %j', (selector, expected) => {
    const vouchers = [
      { name: 'a', used: 1, end: 5 },
      { name: 'b', used: 2 },
    ]
    expect(compileSelector(selector)({ _id: '1', status: 'active', tags: ['run', 'swim'], vouchers })).toBe(
      expected,
    )
  })

  it('throws for an unknown operator', () => {
    expect(() => compileSelector({ a: { $near: 1 } })).toThrow('$near')
    expect(() => compileSelector({ $where: 'true' })).toThrow('$where')
  })
})

describe('sorting', () => {
  it('sorts missing values before false and true, and equal values by id', () => {
    const documents = [
      { _id: '5', done: true },
      { _id: '4', done: false },
      { _id: '3' },
      { _id: '2', done: true },
      { _id: '1', done: null },
    ]
    const sorted = documents.toSorted(compileSort({ done: 1 })).map(({ _id }) => _id)
    expect(sorted).toEqual(['1', '3', '4', '2', '5'])
  })

  it('sorts by several paths, each in its own direction', () => {
    const documents = [
      { _id: '1', a: { b: 2 }, at: new Date(1) },
      { _id: '2', a: { b: 1 }, at: new Date(1) },
      { _id: '3', a: { b: 2 }, at: new Date(2) },
    ]
    expect(documents.toSorted(compileSort({ 'a.b': -1, at: -1 })).map(({ _id }) => _id)).toEqual([
      '3',
      '1',
      '2',
    ])
  })

  it.each([
    ['dates', [3, 1, 2, 1].map(time => new Date(time))],
    ['dates of which some are missing', [new Date(3), undefined, new Date(2), null]],
    ['values of different types', [3, 'a', new Date(2), 1]],
  ])('sorts in the same order with `sortBy` as with `compileSort`: %s', (_, values) => {
    const documents = values.map((at, place) => ({ _id: String(9 - place), at }))
    for (const at of [1, -1] as const)
      expect(sortBy([...documents], { at })).toEqual(documents.toSorted(compileSort({ at })))
  })
})

describe('fields', () => {
  const document = { _id: 'x', a: { b: 1, c: 2 }, list: [{ b: 1, c: 2 }, { c: 3 }], d: 4 }
  it.each([
    [
      { 'a.b': 1, 'list.c': 1 },
      { _id: 'x', a: { b: 1 }, list: [{ c: 2 }, { c: 3 }] },
    ],
    [
      { 'a.b': 0, list: 0 },
      { _id: 'x', a: { c: 2 }, d: 4 },
    ],
    [
      { list: 1, 'list.d': 1 },
      { _id: 'x', list: document.list },
    ],
    [{}, document],
  ] as const)('reduces a document to the fields %j', (fields, expected) => {
    expect(compileFields(fields)(document)).toEqual(expected)
  })
})
