// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "handleDisabledFileLoadingAsSuccess": true } }
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { deliver } from '@/collections/cache'
import { router, type RouteName } from '@/core/routing'
import { settings } from '@/core/settings'
import { planIsPaid, product } from '@/core/signUpKeys'
import { openSupportChat, updateHBData } from './integrations'
import { startPixels } from './pixels'

const me = vi.hoisted(() => ({ role: 'professional', document: {} as object }))
vi.mock('@/core/whoAmI', async original => ({
  ...(await original<object>()),
  user: { value: { _id: 'u1' } },
  isRole: (role: string) => role === me.role,
  professional: {
    get value() {
      return me.document
    },
  },
}))

const addedScripts = () => [...document.head.querySelectorAll('script')].map(({ src }) => src)

beforeEach(() => {
  document.head.replaceChildren()
  Object.assign(window, { fbq: undefined, _fbq: undefined, dataLayer: undefined, _hsq: undefined })
})

it('loads the support chat when the user opens it, if the settings contain an account for it', () => {
  openSupportChat()
  expect(addedScripts()).toEqual([])
  settings.supportAccount = 'a/b'
  openSupportChat()
  openSupportChat()
  expect(addedScripts()).toEqual(['https://widget.intercom.io/widget/a%2Fb'])
})

describe('the ad pixels of a public page', () => {
  const open = (name: RouteName, pixels: { fbPixel?: string; adsPixel?: string }) => {
    deliver(1, 'Professionals', [{ _id: 'p1', personalData: pixels } as never], [])
    router.currentRoute.value = { ...router.currentRoute.value, name }
    startPixels()
    return window.fbq?.queue
  }

  it('remove unsafe characters from the ids', () => {
    const sent = open('landingTrainers', { fbPixel: `12'"<x>3`, adsPixel: '9/../&id=8_a-b' })
    expect(sent).toEqual([
      ['init', '12x3'],
      ['track', 'PageView'],
    ])
    startPixels()
    expect(addedScripts()).toEqual([
      'https://www.googletagmanager.com/gtag/js?id=AW-9id8_a-b',
      'https://connect.facebook.net/en_US/fbevents.js',
    ])
  })

  const price = { value: 49.9, currency: 'EUR' }
  const contents = [{ id: 'plan', quantity: 1 }]
  it.each<[RouteName, unknown[] | undefined]>([
    ['checkout', ['track', 'AddToCart', { ...price, contents }]],
    ['checkoutPay', ['track', 'InitiateCheckout', price]],
    ['checkoutCompleted', ['track', 'Purchase', { ...price, contents }]],
    ['checkoutNoVacancies', undefined],
  ])('report the step of the purchase on the route %s', (name, event) => {
    product.set({ _id: 'plan', price: 49.9 } as never)
    planIsPaid.set(true)
    expect(open(name, { fbPixel: '1' })).toEqual([['init', '1'], ...(event ? [event] : [])])
    if (name === 'checkoutCompleted') {
      window.fbq = undefined
      expect(open(name, { fbPixel: '1' })).toEqual([['init', '1']])
    }
    product.clear()
    window.fbq = undefined
    expect(open(name, { fbPixel: '1' })).toEqual([['init', '1']])
    expect(window.dataLayer).toBeUndefined()
  })
})

describe('the marketing CRM', () => {
  it('gets a contact without empty fields, and a campaign only if it has a source', () => {
    me.document = {
      personalData: { name: 'Laura', phone: null },
      subscriptionData: { utmSources: { utm_medium: 'mail' }, numberOfClients: 0 },
      createdAt: new Date(5),
    }
    updateHBData()
    const contact = { firstname: 'Laura', user_id: 'u1', clients_number: 0, created_at: 5 }
    expect(window._hsq).toEqual([['identify', contact], ['trackPageView']])
  })

  it('gets no data about collaborators', () => {
    me.role = 'collaborator'
    updateHBData()
    expect(window._hsq).toBeUndefined()
  })
})
