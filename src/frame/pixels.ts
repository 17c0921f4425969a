/** Advertising pixels and analytics, which report visits and purchases on public pages. */
import { router } from '@/core/routing'
import { settings } from '@/core/settings'
import { planIsPaid, product } from '@/core/signUpKeys'
import { addScript, adsPixel, fbPixel } from './integrations'

type Command = (...args: unknown[]) => void
interface QueueingCommand extends Command {
  callMethod?: Command
  queue: unknown[][]
  push: Command
  loaded: boolean
  version: string
}
declare global {
  interface Window {
    dataLayer?: unknown[]
    fbq?: QueueingCommand
    _fbq?: QueueingCommand
  }
}

/** Loads Google's script for analytics and advertising, for one or more accounts. */
const startTag = (...ids: string[]) => {
  addScript(`https://www.googletagmanager.com/gtag/js?id=${ids[0]}`, 'ads-tag')
  window.dataLayer ??= []
  // The tag only reads `arguments` objects, not arrays.
  const gtag = function () {
    // eslint-disable-next-line prefer-rest-params
    window.dataLayer!.push(arguments)
  } as Command
  gtag('js', new Date())
  for (const id of ids) gtag('config', id)
}

/** Starts the platform's own analytics, on the pages where trainers sign up. */
export const startAnalytics = () => {
  const { analyticsProperty, adsAccount, tagContainer } = settings
  const ids = [analyticsProperty, adsAccount].filter(Boolean).map(encodeURIComponent)
  if (ids.length) startTag(...ids)
  if (!tagContainer) return
  addScript(`https://www.googletagmanager.com/gtm.js?id=${encodeURIComponent(tagContainer)}`, 'tag-container')
  window.dataLayer ??= []
  window.dataLayer.push({ 'gtm.start': Date.now(), event: 'gtm.js' })
}

/**
 * Returns the function that sends commands to the advertising pixel. Until the library of the pixel is loaded, the
 * commands wait in a queue.
 */
const startPixelQueue = () => {
  if (window.fbq) return window.fbq
  const fbq = ((...args: unknown[]) =>
    fbq.callMethod ? fbq.callMethod(...args) : fbq.queue.push(args)) as QueueingCommand
  Object.assign(fbq, { queue: [], push: fbq, loaded: true, version: '2.0' })
  window.fbq = fbq
  window._fbq ??= fbq
  addScript('https://connect.facebook.net/en_US/fbevents.js')
  return fbq
}

/** Returns the event that the advertising pixel reports when a route opens. Undefined if it reports nothing. */
const pixelEventOf = (routeName: unknown, plan: { _id: string; price: number | string } | undefined) => {
  if (routeName === 'landingTrainers') return ['PageView']
  if (!plan) return undefined
  const price = { value: Number.parseFloat(String(plan.price)), currency: 'EUR' }
  const contents = [{ id: plan._id, quantity: 1 }]
  if (routeName === 'checkout') return ['AddToCart', { ...price, contents }]
  if (routeName === 'checkoutPay') return ['InitiateCheckout', price]
  if (routeName === 'checkoutCompleted' && planIsPaid.value) return ['Purchase', { ...price, contents }]
}

/** Starts the advertising pixels of the professional whose public page is open. */
export const startPixels = () => {
  const [ads, facebook] = [adsPixel(), fbPixel()]
  if (ads) startTag(`AW-${ads}`)
  if (!facebook) return
  const fbq = startPixelQueue()
  fbq('init', facebook)
  const event = pixelEventOf(router.currentRoute.value.name, product.value)
  if (event) fbq('track', ...event)
  if (event?.[0] === 'Purchase') planIsPaid.clear()
}
