/**
 * Decides which page opens for an address. Visitors are sent to the sign-in page, and signed-in users to their home
 * page if the address is for another role. The code of a page is loaded while the server still confirms the sign-in. If
 * the code cannot be loaded without a connection, the user sees a message, and the page opens with the next connection.
 * `main.ts` calls `guardRoutes` once.
 */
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
import { currentLanguage, loadAllTexts, loadVisitorTextsFirst, t } from '@/i18n'
import { hideErrors, hideToast, isMissingPart, markAsHandled, showError, toast } from '@/kit/messages'
import { signInPageFor } from './signOut'

const ROLES: Partial<Record<Audience, string>> = {
  client: 'client',
  team: 'professional,collaborator',
  owner: 'professional',
}
const isForMyRole = ({ meta }: RouteLocationNormalized) => {
  const roles = meta.audience && ROLES[meta.audience]
  return !roles || isRole(roles)
}

/** Tells the user that a page is for another role. At the start, the message waits until the texts are loaded. */
const showNotForYou = () => {
  const tell = () => toast(t('frame.NOTFORYOU'))
  if (currentLanguage.value) tell()
  else watch(currentLanguage, tell, { once: true })
}

/** Whether a route is a sign-in page, or the root address, which sends visitors to the sign-in page. */
const isSignInPage = ({ name }: { name?: unknown }) =>
  ['root', 'loginClientsTralo', 'loginTralo'].includes(String(name))

/** Loads the code of a screen and its layout at the same time, before the user opens the screen. Ignores errors. */
const preload = ({
  name,
  matched,
  meta,
}: Pick<RouteLocationNormalized, 'matched' | 'meta'> & { name?: unknown }) => {
  if (!isSignInPage({ name })) loadAllTexts().catch(() => {})
  const screens = matched.flatMap(({ components }) => Object.values(components ?? {}))
  for (const load of [...screens, meta.layout]) {
    if (typeof load === 'function') Promise.resolve((load as () => unknown)()).catch(() => {})
  }
}

/** Starts to load the code of the first screen. `main.ts` calls this early, because loading takes long. */
export const fetchFirstScreen = () => {
  const first = router.resolve(location.pathname)
  if (isOpenToVisitors(first) || accounts.userId.value) preload(first)
  if (isSignInPage(first) && !accounts.userId.value) loadVisitorTextsFirst()
}

/** Loads the code of a page that the user may open later, because the device may be offline then. */
export const fetchAhead = (page: Parameters<typeof preload>[0]) => {
  // Offline, the request would fail, and iPhones remember failed requests until the next reload.
  if (navigator.onLine) preload(page)
}

/**
 * Loads the code of the parent page (`pageAbove`) in advance. Users who have opened a page from a notification or from
 * the home page go to its parent page later, for example after saving a form, and may be offline then.
 */
const fetchPageAbove = () => {
  if (isOpenToVisitors(router.currentRoute.value)) return
  const path = pageAbove()
  fetchAhead(router.resolve(path === '/' ? { name: homeOfRole() } : path))
}

/** Subscribes to the documents of a screen early, while the code of the screen is still loading. */
const subscribeAhead = ({ meta, params, query }: RouteLocationNormalized) => {
  const scope = effectScope(true)
  scope.run(() => meta.askAhead?.(params, query))
  const forget = router.afterEach(() => {
    forget()
    scope.stop()
  })
}

const INPUT_EVENTS = ['pointerdown', 'keydown'] as const
/** The key in `sessionStorage` for the address that has caused the last reload. */
const RELOADED_KEY = 'reloaded-for'

/**
 * Opens a page that could not be loaded offline, as soon as there is a connection. Does nothing if the user clicks or
 * types before the connection is back.
 */
const openOnceOnline = (to: RouteLocationNormalized) => {
  toast(t('frame.NOTOPENED'), { kind: 'error' })
  // On the next page that opens, the message would no longer be true.
  const removeMessage = router.afterEach(() => {
    removeMessage()
    hideToast(t('frame.NOTOPENED'))
  })
  const waiting = effectScope(true)
  const forget = () => {
    waiting.stop()
    for (const event of INPUT_EVENTS) removeEventListener(event, forget, true)
  }
  for (const event of INPUT_EVENTS) addEventListener(event, forget, true)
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

/** Routes that are redirected to another route with the same page. */
const SAME_PAGE: Partial<Record<string, RouteName>> = { Chat: 'chat', traloPaySummary: 'traloPay' }

/** Redirects users from pages that are not meant for them, and shows a message if a page cannot be opened. */
export const guardRoutes = () => {
  /** Whether the browser is leaving the page. The next route shows that the user has stayed. */
  let isLeaving = false
  addEventListener('beforeunload', () => (isLeaving = true))

  router.beforeEach(async to => {
    isLeaving = false
    const page = SAME_PAGE[String(to.name)]
    if (page) return { name: page, query: to.query, hash: to.hash }
    const isOpen = isOpenToVisitors(to)
    if (isOpen || accounts.userId.value) {
      preload(to)
      subscribeAhead(to)
    }
    if (isOpen) return
    // After a reload, the role is unknown until the server has confirmed the stored sign-in.
    await accounts.resumed
    if (to.name === 'root') return { name: homeOfRole(), replace: true }
    if (!accounts.userId.value) return { name: signInPageFor(to), query: { next: to.fullPath } }
    if (isForMyRole(to)) return
    // `editProfile` is the profile page for clients. Professionals have another page for their profile.
    if (to.name === 'editProfile') return { name: 'editProfileProfessional', hash: to.hash, replace: true }
    showNotForYou()
    return { name: homeOfRole(), replace: true }
  })

  /**
   * After an update of the application, an open page may need code that the server no longer has. Reloads the page
   * then, but only once for each address. Does nothing while the browser is leaving the page: Firefox then cancels its
   * downloads, and a reload would bring the user back.
   */
  router.onError((error, to) => {
    if (!isMissingPart(error)) return
    if (isLeaving) return markAsHandled(error)
    if (isOffline()) {
      markAsHandled(error)
      return openOnceOnline(to)
    }
    const mayReload = inTab(tab => {
      const isReloaded = tab.getItem(RELOADED_KEY) === to.fullPath
      tab.setItem(RELOADED_KEY, to.fullPath)
      return !isReloaded
    })
    if (!mayReload) return showError(error)
    markAsHandled(error)
    location.assign(to.fullPath)
  })
  // The layout and the texts must be loaded before the page is shown.
  router.beforeResolve(
    async to => void (await Promise.all([to.meta.layout?.(), isSignInPage(to) || loadAllTexts()])),
  )
  router.afterEach(() => {
    inTab(tab => tab.removeItem(RELOADED_KEY))
    whenIdle(fetchPageAbove)
  })
  void router.isReady().then(() => whenIdle(() => void loadAllTexts().catch(() => {})))
}
