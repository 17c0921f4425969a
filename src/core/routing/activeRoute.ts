import { ROUTES, type RouteName } from '@/both/routes'
import { router } from './router'

export const isActiveRouteBoolean = (...names: readonly RouteName[]) =>
  names.some(name => name === router.currentRoute.value.name)

/** The class that marks what leads to the current route. */
export const isActiveRoute = (names: readonly RouteName[], className = 'active') =>
  isActiveRouteBoolean(...names) ? className : ''

/** Without a place to go it is a link that stays on the page. */
const pathOf = (name: RouteName | '', params: Record<string, string> = {}) => {
  if (!name) return '#'
  const missing = ROUTES[name][0].match(/:\w+/g)?.some(param => !params[param.slice(1)])
  return missing ? '#' : router.resolve({ name, params }).fullPath
}

export const pathFor = (routeName: RouteName | '') => pathOf(routeName)

export const pathForWithParams = (routeName: RouteName | '', paramName?: string, paramValue?: string) =>
  pathOf(routeName, paramName && paramValue ? { [paramName]: paramValue } : {})
