import { expect, test } from 'vitest'
import { isApple } from './device'

test.each([
  ['iPhone', 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X)', 5, true],
  ['iPad', 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 5, true],
  ['MacBook', 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 0, false],
  ['Pixel', 'Mozilla/5.0 (Linux; Android 14; Pixel 8)', 5, false],
])('recognizes whether a device is an iPhone or iPad: %s', (_name, userAgent, maxTouchPoints, expected) => {
  expect(isApple({ userAgent, maxTouchPoints } as Navigator)).toBe(expected)
})
