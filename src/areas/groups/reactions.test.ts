import { expect, it } from 'vitest'
import { reactionsCounter } from './reactions'

const people = (count: number) => Array.from({ length: count }, (_, at) => `person${at}`)

it.each([
  [undefined, ''],
  [{ love: [], sad: [] }, ''],
  [{ sad: people(1), love: people(2) }, '3 ❤️😭'],
  [{ love: people(999) }, '999 ❤️'],
  [
    { sad: people(600), funny: people(1), happy: people(1), negative: people(1), love: people(397) },
    '+999 ❤️👎😊',
  ],
])('formats %o as "%s"', (reactions, text) => {
  expect(reactionsCounter(reactions)).toBe(text)
})
