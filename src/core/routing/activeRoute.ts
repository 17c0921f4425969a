import { ROUTES, type RouteName } from './paths'
import { router } from './router'

interface RouteTest {
  name?: string
  /** Alternatives joined by "|", searched anywhere in the current route's name. */
  regex?: string
  className?: string
}

export const isActiveRouteBoolean = ({ name, regex = '' }: RouteTest) => {
  const current = String(router.currentRoute.value.name ?? '')
  return name ? current === name : new RegExp(regex).test(current)
}

export const isActiveRoute = (test: RouteTest) =>
  isActiveRouteBoolean(test) ? (test.className ?? 'active') : ''

/** Without a place to go it is a link that stays on the page. */
const pathOf = (
  name: RouteName | '',
  params: Record<string, string> = {},
  query: Record<string, string> = {},
) => {
  if (!name) return '#'
  const missing = ROUTES[name][0].match(/:\w+/g)?.some(param => !params[param.slice(1)])
  return missing ? '#' : router.resolve({ name, params, query }).fullPath
}

export const pathFor = (routeName: RouteName | '') => pathOf(routeName)

export const pathForWithParams = (routeName: RouteName | '', paramName?: string, paramValue?: string) =>
  pathOf(routeName, paramName && paramValue ? { [paramName]: paramValue } : {})

export const pathForWithQueryParams = (
  routeName: RouteName,
  queryParamName: string,
  queryParamValue: string,
) => pathOf(routeName, {}, { [queryParamName]: queryParamValue })
