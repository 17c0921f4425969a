// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Settings } from '@/both/settings'
import { subdomain } from '@/core/branding/tenant'
import { settings } from '@/core/settings'
import { splitFullName } from './fullName'
import { newClientLink } from './newClientLink'
import { signInPageOf } from '@/frame/signOut'

vi.mock('@/core/settings', () => ({
  settings: {
    languages: [],
    subdomain: 'app',
    customDomainSubdomain: 'moreno',
    platformAppURL: 'https://app.example.com',
    whiteLabelApps: [
      { packageName: 'com.example.moreno', subdomain: 'moreno', tag: 'Pérdida de peso & más' },
    ],
  } satisfies Partial<Settings>,
}))
beforeEach(() => subdomain.clear())

test.each([
  ['Ana', 'Ana', ' '],
  ['Ana María López', 'Ana', 'María López'],
  ['Ana  López', 'Ana', ''],
  ['Ana ', 'Ana', ''],
])('splits the full name %j', (fullName, name, surname) => {
  expect(splitFullName(fullName)).toEqual({ name, surname })
})

test('offers a sign-up link only in the phone app of a single business', () => {
  const link = new URL(newClientLink('com.example.moreno')!)
  expect(link.pathname).toBe('/checkout-form/moreno')
  expect(Object.fromEntries(link.searchParams)).toEqual({
    product: 'invitation',
    'tags[0]': settings.whiteLabelApps[0]!.tag,
  })
  expect(newClientLink(undefined)).toBeUndefined()
  expect(newClientLink('com.example.other')).toBeUndefined()
})

test('uses the same sign-in page for all roles on the subdomain of a business', () => {
  expect([signInPageOf('client'), signInPageOf('collaborator')]).toEqual(['loginClientsTralo', 'loginTralo'])
  subdomain.set('moreno')
  expect([signInPageOf('professional'), signInPageOf('client')]).toEqual([
    'loginClientsTralo',
    'loginClientsTralo',
  ])
})
