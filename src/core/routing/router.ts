/**
 * The router. The addresses of the routes are in `src/both/routes.ts`, their screens in `src/screens.ts`. The router is
 * created without screens, so that `src/core` can use it. `main.ts` adds the screens with `showOnRoutes`.
 */
import { defineComponent, type Component } from 'vue'
import {
  createRouter,
  createWebHistory,
  type LocationQuery,
  type RouteLocationNormalized,
  type RouteLocationRaw,
  type RouteParams,
} from 'vue-router'
import { isRole } from '@/core/whoAmI'
import { ROUTES, type Audience, type RouteName } from '@/both/routes'

/** A component that is loaded when it is first shown. */
export type LazyComponent = () => Promise<{ default: Component }>

/** What a route shows: a layout and the components in it. */
export interface Rendering {
  layout: LazyComponent
  content: LazyComponent
  /** A second component beside `content`, usually with the dialogs of the screen. */
  bodyContent?: Component
  /**
   * Subscribes to the first documents of the screen while its code is loading. The screen's own subscriptions then take
   * over.
   */
  askAhead?: (params: RouteParams, query: LocationQuery) => void
}

declare module 'vue-router' {
  interface RouteMeta extends Partial<Pick<Rendering, 'layout' | 'askAhead'>> {
    audience?: Audience
  }
}

const Nothing = defineComponent({ name: 'Nothing', render: () => null })

/** The route that the root address opens: the home of the user's role, or the sign-in for visitors. */
export const homeOfRole = (): RouteName => {
  if (isRole('client')) return 'dashboardClient'
  if (isRole('professional,collaborator')) return 'dashboardProfessional'
  return 'loginClientsTralo'
}

/**
 * Makes sure that `/<subdomain>/landing` always opens the public page of a business. Otherwise, `/recetas/landing`
 * would open a recipe with the id "landing". So no parameter at the end of a path matches "landing", except `subdomain`.
 */
const patternOf = (path: string) => path.replace(/:(?!subdomain)\w+$/, '$&((?!landing/?$\\)[^/]+)')

const HEIGHT_OF_BARS = 80

export const router = createRouter({
  history: createWebHistory(),
  routes: [
    { path: '/', name: 'root', component: Nothing },
    ...Object.entries(ROUTES).map(([name, [path]]) => ({ name, path: patternOf(path), component: Nothing })),
  ],
  scrollBehavior(to, from, saved) {
    if (saved) return saved
    // The hash is either the id of an element, or the name of a pane. A pane is shown from the top.
    if (document.getElementById(to.hash.slice(1))) return { el: to.hash, top: HEIGHT_OF_BARS }
    // If only the query has changed, the page is still the same, and the scroll position stays.
    return (to.path !== from.path || to.hash !== from.hash) && { top: 0 }
  },
})

/** Adds the screens to the routes, which have only addresses until then. */
export const showOnRoutes = (screens: Record<RouteName, Rendering>, notFound: Rendering) => {
  const add = (name: string, path: string, audience: Audience, rendering: Rendering) => {
    const { layout, content, bodyContent = Nothing, askAhead } = rendering
    const components = { content, bodyContent }
    router.addRoute({ name, path, components, meta: { layout, audience, askAhead } })
  }
  for (const name of Object.keys(ROUTES) as RouteName[]) {
    const [path, audience] = ROUTES[name]
    add(name, patternOf(path), audience, screens[name])
  }
  add('notFound', '/:unknown(.*)*', 'anyone', notFound)
}

export const isOpenToVisitors = ({ meta }: Pick<RouteLocationNormalized, 'meta'>) =>
  meta.audience === 'anyone'

export const go = (name: RouteName, params?: Record<string, string>, query?: Record<string, string>) =>
  router.push({ name, params, query } as RouteLocationRaw)

/**
 * Returns the path of the parent page, for example the page of a list while an entry of this list is open. Without a
 * parent page, returns the path of the home page.
 */
export const pageAbove = () => {
  const parts = router.currentRoute.value.path.split('/').slice(0, -1)
  while (parts.length > 1 && router.resolve(parts.join('/')).name === 'notFound') parts.pop()
  return parts.join('/') || '/'
}

let isGoingBack = false
/**
 * In ms. If no navigation begins within this time, the browser has ignored the step back. For example, it does so while
 * it returns to a page that the user has decided not to leave.
 */
const LONGEST_START = 1000

/**
 * Goes back, and resolves when the previous page is shown. Without a previous page, opens the parent page. Does nothing
 * while an earlier call is going back: on slow phones, a second tap would otherwise leave the previous page, too.
 */
export const goBack = async () => {
  if (isGoingBack) return
  isGoingBack = true
  const allowNext = () => void (isGoingBack = false)
  const timer = setTimeout(allowNext, LONGEST_START)
  await new Promise<void>(resolve => {
    const end = () => {
      for (const stopListening of listeners) stopListening()
      allowNext()
      resolve()
    }
    const listeners = [
      router.beforeEach(() => clearTimeout(timer)),
      router.afterEach(end),
      router.onError(end),
    ]
    if (history.state?.back) router.back()
    else void router.push(pageAbove())
  })
}
