import { expect, test } from 'vitest'
import { Pieces, piecesOf } from './pieces'

test.each([
  '',
  'short',
  'x'.repeat(2 ** 15),
  'a😀'.repeat(20_000),
  '+34 '.repeat(20_000),
  `{${'+'.repeat(50_000)}`,
])('joins the pieces of a message to the same message (%#)', message => {
  const sent = piecesOf(message).map(piece => Buffer.from(piece).toString())
  const pieces = new Pieces()
  const found = sent.map(piece => pieces.add(piece))
  expect(found.pop() === message).toBe(true)
  expect(found.every(unfinished => unfinished === undefined)).toBe(true)
})
