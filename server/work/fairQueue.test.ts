import { expect, test } from 'vitest'
import { createFairQueue } from './fairQueue'

test('requesters take turns, and urgent tasks go first', async () => {
  const queue = createFairQueue(1)
  const done: string[] = []
  const work = (requester: string, isUrgent?: boolean) =>
    queue({ requester, isUrgent }, async () => {
      done.push(requester)
      if (requester === 'fails') throw new Error('It fails')
    }).catch(() => undefined)
  await Promise.all([
    ...['many', 'many', 'many', 'fails', 'one'].map(whose => work(whose)),
    ...['signs in', 'signs in', 'enters'].map(whose => work(whose, true)),
  ])
  expect(done).toEqual(['many', 'signs in', 'enters', 'signs in', 'many', 'fails', 'one', 'many'])
})
