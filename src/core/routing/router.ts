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

/** A part of the page, loaded when it is first shown. */
export type Part = () => Promise<{ default: Component }>

/** What a route shows: a layout with its two regions. */
export interface Rendering {
  layout: Part
  content: Part
  /** Usually the dialogs that the screen opens. */
  bodyContent?: Component
  /** Subscribes what the screen will show first, while its code is on its way. The screen then takes over. */
  askAhead?: (params: RouteParams, query: LocationQuery) => void
}

declare module 'vue-router' {
  interface RouteMeta extends Partial<Pick<Rendering, 'layout' | 'askAhead'>> {
    audience?: Audience
  }
}

const Nothing = defineComponent({ name: 'Nothing', render: () => null })

/** Where the root address leads: each role to its home, everybody else to sign in. */
export const homeOfRole = (): RouteName => {
  if (isRole('client')) return 'dashboardClient'
  if (isRole('professional,collaborator')) return 'dashboardProfessional'
  return 'loginClientsTralo'
}

/** The public page of a business is found whatever it is called: "/recetas/landing" is no recipe. It may be called "landing". */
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
    // What stands behind the "#" is a place on the page, or one of its panes, which begins at the top.
    if (document.getElementById(to.hash.slice(1))) return { el: to.hash, top: HEIGHT_OF_BARS }
    // An address that changes only behind its "?" is still the same page.
    return (to.path !== from.path || to.hash !== from.hash) && { top: 0 }
  },
})

/** Gives the routes what they show; until then they are addresses alone. */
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

/** Opens a route by its name. */
export const go = (name: RouteName, params?: Record<string, string>, query?: Record<string, string>) =>
  router.push({ name, params, query } as RouteLocationRaw)

/** The nearest page above this one, as a list is above its entries, or else the home. */
export const pageAbove = () => {
  const parts = router.currentRoute.value.path.split('/').slice(0, -1)
  while (parts.length > 1 && router.resolve(parts.join('/')).name === 'notFound') parts.pop()
  return parts.join('/') || '/'
}

/** Resolves on the page before; a page opened by its address has none. */
export const goBack = async () => {
  if (!history.state?.back) return void (await router.push(pageAbove()))
  const arrival = new Promise<void>(resolve => {
    const forget = router.afterEach(() => {
      forget()
      resolve()
    })
  })
  router.back()
  await arrival
}
