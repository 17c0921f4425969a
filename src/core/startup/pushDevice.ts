/** Starts the functions that the page has only in the phone app: push notifications, and links that open the app. */
import type { RouteLocationRaw } from 'vue-router'
import { openAddress, phoneApp } from '@/core/phoneApp'
import { router } from '@/core/routing'
import { callQuietly, reconnect } from '../connection'

/** This device's id at the push service. Only the phone app has one. */
let currentPushId: string | null = null

/**
 * Stores the push id of this device in the user's account. An account has only one push id. In a browser, the id is
 * null, and the server keeps the stored one.
 */
export const addPlayerId = (playerId = currentPushId) => {
  callQuietly('addPlayerId', { playerId }).catch(() => {})
}

interface OpenedRoute {
  route?: string
  params?: Record<string, string>
}

/**
 * Opens a page after the first page has opened. A notification can start the app, and the first page would otherwise
 * replace the page of the notification.
 */
const open = async (to: RouteLocationRaw) => {
  await router.isReady().catch(() => {})
  await router.push(to)
}

/** Opens the page of a notification that the user has tapped. `route` is the name of a route, or a path. */
export const goTo = async ({ route, params }: OpenedRoute) => {
  if (!route) return
  try {
    await open(router.hasRoute(route) ? { name: route, params } : route)
  } catch (error) {
    console.error('The page of the notification could not be opened', error)
  }
}

/** Returns the path of a link that opens the app, or undefined if the link does not belong to this app. */
const pathOfUniversalLink = (address: string, prefix: string | undefined) => {
  if (!prefix || !address.includes(prefix)) return undefined
  const path = address.replace(prefix, '')
  return path.startsWith('/') ? path : `/${path}`
}

/**
 * Opens links that need a new tab outside of the app, because its web view has no tabs and no back button. Skips links
 * that have already handled the click.
 */
const openLinksOutside = () =>
  document.addEventListener('click', event => {
    const link = (event.target as Element).closest?.<HTMLAnchorElement>('a[target="_blank"]')
    if (!link || event.defaultPrevented) return
    event.preventDefault()
    openAddress(link.href)
  })

export const startPhoneApp = async () => {
  if (!phoneApp.isPresent) return
  openLinksOutside()
  phoneApp.onResume(reconnect)
  try {
    const { onesignalappid, universallink } = await phoneApp.readConfiguration([
      'onesignalappid',
      'universallink',
    ])
    phoneApp.onUniversalLink(address => {
      const path = pathOfUniversalLink(address, universallink)
      if (path) void open(path)
    })
    if (!onesignalappid) return
    const { userId } = await phoneApp.startPush(onesignalappid, data => {
      if (data?.flowrouter) void goTo(data.flowrouter as OpenedRoute)
    })
    currentPushId = userId
    addPlayerId()
  } catch (error) {
    console.error('The functions of the phone app could not be started', error)
  }
}
