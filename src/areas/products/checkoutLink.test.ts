// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { computed, shallowRef } from 'vue'
import { settings } from '@/core/settings'
import { checkoutLink } from './checkoutLink'

const owner = shallowRef({})
vi.mock(import('@/core/whoAmI'), () => ({ business: computed(() => owner.value) }) as never)

const inStores = { linkToStores: { android: 'https://store.example.com' } }
const ownDomain = { terms: { app_saas: true, customDomain: 'app.moreno.example' } }

it.each([
  { personal: {}, preferences: {}, origin: location.origin },
  { personal: inStores, preferences: {}, origin: 'https://moreno.platform.es' },
  { personal: { ...inStores, domain: '.com' }, preferences: {}, origin: 'https://moreno.platform.com' },
  { personal: inStores, preferences: ownDomain, origin: 'https://app.moreno.example' },
  { personal: {}, preferences: { terms: { app_saas: true } }, origin: location.origin },
])(
  'links to the domain of the business or, without one, to the current domain: $origin',
  ({ personal, preferences, origin }) => {
    settings.landingWebDomain = 'platform'
    owner.value = { personalData: { subdomain: 'moreno', ...personal }, preferences }
    expect(checkoutLink({ addon: 'one' })).toBe(`${origin}/checkout-form/moreno?addon=one`)
    expect(checkoutLink({ product: 'two' })).toBe(`${origin}/checkout-form/moreno?product=two`)
  },
)
