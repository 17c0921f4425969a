import { ROUTES, type RouteName } from '@/both/routes'
import { router } from './router'

export const isActiveRouteBoolean = (...names: readonly RouteName[]) =>
  names.some(name => name === router.currentRoute.value.name)

/** Returns the CSS class for a menu entry if the current route is one of `names`, or else an empty text. */
export const isActiveRoute = (names: readonly RouteName[], className = 'active') =>
  isActiveRouteBoolean(...names) ? className : ''

/** Returns `#`, a link that stays on the page, if there is no route or a parameter is missing. */
const pathOf = (name: RouteName | '', params: Record<string, string> = {}) => {
  if (!name) return '#'
  const missing = ROUTES[name][0].match(/:\w+/g)?.some(param => !params[param.slice(1)])
  return missing ? '#' : router.resolve({ name, params }).fullPath
}

export const pathFor = (routeName: RouteName | '') => pathOf(routeName)

export const pathForWithParams = (routeName: RouteName | '', paramName?: string, paramValue?: string) =>
  pathOf(routeName, paramName && paramValue ? { [paramName]: paramValue } : {})
