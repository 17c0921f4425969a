import { expect, test } from 'vitest'
import { turnsFor } from './inTurn'

test('nobody fills the line, and what is urgent goes first', async () => {
  const inTurn = turnsFor(1)
  const done: string[] = []
  const work = (whose: string, isUrgent?: boolean) =>
    inTurn({ whose, isUrgent }, async () => {
      done.push(whose)
      if (whose === 'fails') throw new Error('It fails')
    }).catch(() => undefined)
  await Promise.all([
    ...['many', 'many', 'many', 'fails', 'one'].map(whose => work(whose)),
    ...['signs in', 'signs in', 'enters'].map(whose => work(whose, true)),
  ])
  expect(done).toEqual(['many', 'signs in', 'enters', 'signs in', 'many', 'fails', 'one', 'many'])
})
