// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { ownLegalAddress } from './legalPages'

it.each([
  ['termsConditions', { terms: 'moreno.example/terms' }, 'https://moreno.example/terms'],
  ['privacyPolicy', { terms: 'https://a.example', privacy_policy: 'http://b.example' }, 'http://b.example'],
  ['privacyPolicy', { terms: 'https://a.example', privacy_policy: '' }, undefined],
  ['privacyPolicy', { terms: '', privacy_policy: 'https://b.example' }, undefined],
  ['termsConditions', { terms: 'javascript:alert(1)' }, undefined],
  ['termsConditions', undefined, undefined],
] as const)('a business with its own texts opens for %s with %o: %s', (page, own, address) => {
  expect(ownLegalAddress(page, own)).toBe(address)
})
