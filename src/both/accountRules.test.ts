import { expect, test } from 'vitest'
import { hasOnlyPlainLetters, isEmail, subdomainOf } from './accountRules'

test.each([
  ['ana@example.com', true],
  ['ana.lópez+gym@sub-1.example.com', true],
  ['"ana lópez"@example.com', true],
  ['ana@[192.168.0.1]', true],
  [' ana@example.com', false],
  ['ana@example.com ', false],
  ['ana..lopez@example.com', false],
  ['ana@example', false],
  ['ana@example.c0m', false],
  ['ana@example.c', false],
  ['ana@gym@example.com', false],
])('%s is an email address: %s', (text, expected) => {
  expect(isEmail(text)).toBe(expected)
})

test('rejects a long text that is no email address without delay', () => {
  const started = performance.now()
  expect(isEmail(`${'a.'.repeat(20_000)}@`)).toBe(false)
  expect(isEmail(`a@${'a-'.repeat(20_000)}!`)).toBe(false)
  expect(performance.now() - started).toBeLessThan(500)
})

test.each([
  ['Mi Centro 24', true, 'micentro24'],
  ['a\tb', false, 'ab'],
  ['Peña', false, 'peña'],
  ['', false, ''],
  ['Centro '.repeat(20), true, 'centro'.repeat(20).slice(0, 63)],
])('checks the business name %j, and derives a subdomain from it', (business, isPlain, subdomain) => {
  expect(hasOnlyPlainLetters(business)).toBe(isPlain)
  expect(subdomainOf(business)).toBe(subdomain)
})
