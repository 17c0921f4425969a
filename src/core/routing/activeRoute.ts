import { PATHS, type RouteName } from './paths'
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

/** A name that no route has gives a link that stays on the page. */
const pathOf = (name: string, params: Record<string, string> = {}, query: Record<string, string> = {}) => {
  if (!Object.hasOwn(PATHS, name)) return '#'
  const missing = PATHS[name as RouteName].match(/:\w+/g)?.some(param => !params[param.slice(1)])
  return missing ? '#' : router.resolve({ name, params, query }).fullPath
}

export const pathFor = (routeName: string) => pathOf(routeName)

export const pathForWithParams = (routeName: string, paramName?: string, paramValue?: string) =>
  pathOf(routeName, paramName && paramValue ? { [paramName]: paramValue } : {})

export const pathForWithQueryParams = (routeName: string, queryParamName: string, queryParamValue: string) =>
  pathOf(routeName, {}, { [queryParamName]: queryParamValue })
