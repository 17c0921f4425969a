import { effectScope, watch } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { accounts, connection } from '@/core/connection'
import {
  homeOfRole,
  isOpenToVisitors,
  pageAbove,
  router,
  type Audience,
  type RouteName,
} from '@/core/routing'
import { whenIdle } from '@/core/helpers/idle'
import { inTab } from '@/core/session'
import { isRole } from '@/core/whoAmI'
import { currentLanguage, goInside, startAtDoor, t } from '@/i18n'
import { hideErrors, isMissingPart, seeTo, showRefusal, toast } from '@/kit/messages'
import { signInPageFor } from './signOut'

const ROLES: Partial<Record<Audience, string>> = {
  client: 'client',
  team: 'professional,collaborator',
  owner: 'professional',
}
const isMeantForMe = ({ meta }: RouteLocationNormalized) => {
  const roles = meta.audience && ROLES[meta.audience]
  return !roles || isRole(roles)
}

/** The first address is judged before there are texts. */
const tellNotForMe = () => {
  const tell = () => toast(t('frame.NOTFORYOU'))
  if (currentLanguage.value) tell()
  else watch(currentLanguage, tell, { once: true })
}

/** Where visitors arrive; the root address leads there, too. */
const isDoor = ({ name }: { name?: unknown }) =>
  ['root', 'loginClientsTralo', 'loginTralo'].includes(String(name))

/** The layout comes beside its screen, and both while the server still confirms who is asking. */
const fetchAhead = ({
  name,
  matched,
  meta,
}: Pick<RouteLocationNormalized, 'matched' | 'meta'> & { name?: unknown }) => {
  if (!isDoor({ name })) goInside().catch(() => {})
  const screens = matched.flatMap(({ components }) => Object.values(components ?? {}))
  for (const load of [...screens, meta.layout]) {
    if (typeof load === 'function') Promise.resolve((load as () => unknown)()).catch(() => {})
  }
}

/** The first screen is the most that travels: its code is asked for before anything else is made ready. */
export const fetchFirstScreen = () => {
  const first = router.resolve(location.pathname)
  if (isOpenToVisitors(first) || accounts.userId.value) fetchAhead(first)
  if (isDoor(first) && !accounts.userId.value) startAtDoor()
}

/**
 * Clients who come to a page by its address, as from a notification, go on to the one above it: with what they have
 * saved there, and often without a line by then.
 */
const fetchPageAbove = () => {
  if (router.currentRoute.value.meta.audience !== 'client') return
  const path = pageAbove()
  fetchAhead(router.resolve(path === '/' ? { name: homeOfRole() } : path))
}

/** Until the screen is there, and goes on with the same subscriptions. */
const askAhead = ({ meta, params, query }: RouteLocationNormalized) => {
  const asking = effectScope(true)
  asking.run(() => meta.askAhead?.(params, query))
  const forget = router.afterEach(() => {
    forget()
    asking.stop()
  })
}

const DEEDS = ['pointerdown', 'keydown'] as const
const RELOADED = 'reloaded-for'

/** A page that had no line to come by opens with the next one, unless its reader has gone on with something else. */
const openOnceOnline = (to: RouteLocationNormalized) => {
  toast(t('frame.NOTOPENED'), { kind: 'error' })
  const waiting = effectScope(true)
  const forget = () => {
    waiting.stop()
    for (const deed of DEEDS) removeEventListener(deed, forget, true)
  }
  for (const deed of DEEDS) addEventListener(deed, forget, true)
  waiting.run(() =>
    watch(connection.state, state => {
      if (state !== 'online') return
      forget()
      hideErrors()
      void router.push(to.fullPath)
    }),
  )
}

const isOffline = () => !navigator.onLine || connection.state.value !== 'online'

/** Two addresses of one page: those who come by the second one see the first. */
const SAME_PAGE: Partial<Record<string, RouteName>> = { Chat: 'chat', traloPaySummary: 'traloPay' }

/** Leads everybody to what is meant for them, and says so where a page cannot be opened. */
export const guardRoutes = () => {
  router.beforeEach(async to => {
    const page = SAME_PAGE[String(to.name)]
    if (page) return { name: page, query: to.query, hash: to.hash }
    const isOpen = isOpenToVisitors(to)
    if (isOpen || accounts.userId.value) {
      fetchAhead(to)
      askAhead(to)
    }
    if (isOpen) return
    // On a reload the stored sign-in is still being resumed: who is asking is known only after it.
    await accounts.resumed
    if (to.name === 'root') return { name: homeOfRole(), replace: true }
    if (!accounts.userId.value) return { name: signInPageFor(to), query: { next: to.fullPath } }
    if (isMeantForMe(to)) return
    // The address of the own profile is the same for everybody.
    if (to.name === 'editProfile') return { name: 'editProfileProfessional', hash: to.hash, replace: true }
    tellNotForMe()
    return { name: homeOfRole(), replace: true }
  })

  /** After an update of the application, an open page asks for screens that are gone: it is loaded anew, once. */
  router.onError((error, to) => {
    if (!isMissingPart(error)) return
    if (isOffline()) {
      seeTo(error)
      return openOnceOnline(to)
    }
    const mayReload = inTab(tab => {
      const isReloaded = tab.getItem(RELOADED) === to.fullPath
      tab.setItem(RELOADED, to.fullPath)
      return !isReloaded
    })
    if (!mayReload) return showRefusal(error)
    seeTo(error)
    location.assign(to.fullPath)
  })
  // The frame around a page is as much a part of it, and so are its texts.
  router.beforeResolve(async to => void (await Promise.all([to.meta.layout?.(), isDoor(to) || goInside()])))
  router.afterEach(() => inTab(tab => tab.removeItem(RELOADED)))
  void router.isReady().then(() => {
    whenIdle(fetchPageAbove)
    whenIdle(() => void goInside().catch(() => {}))
  })
}
