import { expect, test } from 'vitest'
import { isOlder } from './appUpdate'

test.each([
  ['2.10.0', '3.0.0', true],
  ['3.0.0', '2.10.0', false],
  ['2.9.9', '2.10', true],
  ['2.3.1', '2.3.1', false],
  ['2.3', '2.3.0', false],
])('%s is older than %s: %s', (version, newest, expected) => {
  expect(isOlder(version, newest)).toBe(expected)
})
