import { expect, test } from 'vitest'
import { difference } from './difference'

test('applying the difference gives the new list, and contains no unchanged documents', () => {
  let state = 7
  const random = (below: number) => (state = (state * 48271) % 2147483647) % below
  const list = () => {
    const ids = [...'abcdefgh'].filter(() => random(3)).sort(() => random(3) - 1)
    return ids.map(_id => ({ _id, version: random(2) }))
  }
  for (let round = 0; round < 2000; round++) {
    const [before, after] = [list(), list()]
    const ids = before.map(({ _id }) => _id)
    const held = new Map(before.map(document => [document._id, document]))
    const { put = [], removed = [], order } = difference(before, after) ?? {}
    for (const document of put as typeof before) {
      expect(held.get(document._id)).not.toEqual(document)
      held.set(document._id, document)
    }
    for (const id of removed) expect(held.delete(id)).toBe(true)
    if (order) ids.splice(order.from, order.remove, ...order.insert)
    expect(ids.map(id => held.get(id))).toEqual(after)
    expect(held.size).toBe(after.length)
  }
  const same = list()
  expect(difference(same, structuredClone(same))).toBeUndefined()
})
