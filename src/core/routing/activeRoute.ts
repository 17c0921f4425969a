import { ROUTES, type RouteName } from '@/both/routes'
import { router } from './router'

export const isActiveRouteBoolean = (...names: readonly RouteName[]) =>
  names.some(name => name === router.currentRoute.value.name)

/** Returns the CSS class for links to the current route, if it is one of these. */
export const isActiveRoute = (names: readonly RouteName[], className = 'active') =>
  isActiveRouteBoolean(...names) ? className : ''

/** Returns `#`, which stays on the page, if there is no route or a parameter is missing. */
const pathOf = (name: RouteName | '', params: Record<string, string> = {}) => {
  if (!name) return '#'
  const missing = ROUTES[name][0].match(/:\w+/g)?.some(param => !params[param.slice(1)])
  return missing ? '#' : router.resolve({ name, params }).fullPath
}

export const pathFor = (routeName: RouteName | '') => pathOf(routeName)

export const pathForWithParams = (routeName: RouteName | '', paramName?: string, paramValue?: string) =>
  pathOf(routeName, paramName && paramValue ? { [paramName]: paramValue } : {})
