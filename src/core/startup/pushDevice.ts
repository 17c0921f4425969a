import type { RouteLocationRaw } from 'vue-router'
import { openAddress, phoneApp } from '@/core/phoneApp'
import { router } from '@/core/routing'
import { callQuietly, reconnect } from '../connection'

/** The push service's id of this device; only the phone app ever has one. */
let currentPushId: string | null = null

export const addPlayerId = (playerId = currentPushId) => {
  callQuietly('addPlayerId', { playerId }).catch(() => {})
}

interface OpenedRoute {
  route?: string
  params?: Record<string, string>
}

/** What starts the app arrives while its first page is still opening, which would overtake this one. */
const open = async (to: RouteLocationRaw) => {
  await router.isReady().catch(() => {})
  await router.push(to)
}

/** Opens what a tapped notification points at: a route by name, or a path. */
export const goTo = async ({ route, params }: OpenedRoute) => {
  if (!route) return
  try {
    await open(router.hasRoute(route) ? { name: route, params } : route)
  } catch (error) {
    console.error('The notification leads nowhere', error)
  }
}

/** The path that a universal link targets, or nothing for an address of somebody else. */
const pathOfUniversalLink = (address: string, prefix: string | undefined) => {
  if (!prefix || !address.includes(prefix)) return undefined
  const path = address.replace(prefix, '')
  return path.startsWith('/') ? path : `/${path}`
}

/** The app's own web view has no way back from another site. */
const openLinksOutside = () =>
  document.addEventListener('click', event => {
    const link = (event.target as Element).closest?.<HTMLAnchorElement>('a[data-outside]')
    if (!link) return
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
    console.error('The app configuration could not be read', error)
  }
}
