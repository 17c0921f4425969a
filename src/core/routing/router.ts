import { defineComponent, effectScope, watch } from 'vue'
import {
  createRouter,
  createWebHistory,
  type RouteLocationNormalized,
  type RouteLocationRaw,
  type RouteRecordRaw,
} from 'vue-router'
import { currentLanguage, t } from '@/i18n'
import { showRefusal, toast } from '@/kit/messages'
import { accounts, connection, Offline } from '../connection'
import { isRole } from '@/core/whoAmI'
import { ROUTES, type Audience, type RouteName } from './paths'
import { layouts, type LayoutName, type Rendering } from './render'
import { routeNames, screens } from './screens'

declare module 'vue-router' {
  interface RouteMeta {
    layout?: LayoutName
    audience?: Audience
    askAhead?: Rendering['askAhead']
  }
}

const Nothing = defineComponent({ name: 'Nothing', render: () => null })

/** When one region cannot be fetched, the router waits for no other: their failures are told with the first. */
const toldOnce = (load: () => Promise<unknown>) => () => {
  const loading = load()
  loading.catch(() => {})
  return loading
}

const records: RouteRecordRaw[] = routeNames.map(name => {
  const { layout, content, bodyContent, askAhead } = screens[name]
  const [path, audience] = ROUTES[name]
  return {
    name,
    path,
    components: { content: toldOnce(content), bodyContent: bodyContent ? toldOnce(bodyContent) : Nothing },
    meta: { layout, audience, askAhead },
  }
})

/** Where the root address leads: each role to its home, everybody else to sign in. */
export const homeOfRole = (): RouteName => {
  if (isRole('client')) return 'dashboardClient'
  if (isRole('professional,collaborator')) return 'dashboardProfessional'
  return 'loginClientsTralo'
}

const HEIGHT_OF_BARS = 80

export const router = createRouter({
  history: createWebHistory(),
  routes: [
    { path: '/', name: 'root', component: Nothing },
    ...records,
    {
      path: '/:unknown(.*)*',
      name: 'notFound',
      components: { content: () => import('@/frame/notFound.vue') },
      meta: { layout: 'layoutPages', audience: 'anyone' },
    },
  ],
  scrollBehavior(to, from, saved) {
    if (saved) return saved
    // What stands behind the "#" is a place on the page, or one of its panes, which begins at the top.
    if (document.getElementById(to.hash.slice(1))) return { el: to.hash, top: HEIGHT_OF_BARS }
    // An address that changes only behind its "?" is still the same page.
    return (to.path !== from.path || to.hash !== from.hash) && { top: 0 }
  },
})

export const isOpenToVisitors = ({ meta }: Pick<RouteLocationNormalized, 'meta'>) =>
  meta.audience === 'anyone'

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

/** The layout comes beside its screen, and both while the server still confirms who is asking. */
const fetchAhead = ({ matched, meta }: RouteLocationNormalized) => {
  const screens = matched.flatMap(({ components }) => Object.values(components ?? {}))
  for (const load of [...screens, meta.layout && layouts[meta.layout]]) {
    if (typeof load === 'function') Promise.resolve((load as () => unknown)()).catch(() => {})
  }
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

router.beforeEach(async to => {
  const isOpen = isOpenToVisitors(to)
  if (isOpen || accounts.userId.value) {
    fetchAhead(to)
    askAhead(to)
  }
  if (isOpen) return
  // On a reload the stored sign-in is still being resumed: who is asking is known only after it.
  await accounts.resumed
  if (to.name === 'root') return { name: homeOfRole(), replace: true }
  if (!accounts.userId.value) return { name: 'loginClientsTralo', query: { next: to.fullPath } }
  if (isMeantForMe(to)) return
  // The address of the own profile is the same for everybody.
  if (to.name === 'editProfile') return { name: 'editProfileProfessional', hash: to.hash, replace: true }
  tellNotForMe()
  return { name: homeOfRole(), replace: true }
})

/** Opens a route by its name. */
export const go = (name: RouteName, params?: Record<string, string>, query?: Record<string, string>) =>
  router.push({ name, params, query } as RouteLocationRaw)

/** Resolves on the page before; a page opened by its address has none. */
export const goBack = async () => {
  if (!history.state?.back) return void (await router.push('/'))
  const arrival = new Promise<void>(resolve => {
    const forget = router.afterEach(() => {
      forget()
      resolve()
    })
  })
  router.back()
  await arrival
}

const RELOADED = 'reloaded-for'

const isOffline = () => !navigator.onLine || connection.state.value !== 'online'

/** After an update of the application, an open page asks for screens that are gone: it is loaded anew, once. */
router.onError((error, to) => {
  if (!/dynamically imported module|module script|styles at/i.test(String(error))) return
  if (isOffline()) return showRefusal(new Offline())
  if (sessionStorage.getItem(RELOADED) === to.fullPath) return showRefusal(error)
  sessionStorage.setItem(RELOADED, to.fullPath)
  location.assign(to.fullPath)
})
router.afterEach(() => sessionStorage.removeItem(RELOADED))
