export {
  isActiveRoute,
  isActiveRouteBoolean,
  pathFor,
  pathForWithParams,
  pathForWithQueryParams,
} from './activeRoute'
export { ROUTES, type RouteName } from './paths'
export { go, goBack, homeOfRole, isOpenToVisitors, router } from './router'
export { isReturning } from './returning'
export { getSubdomain } from './subdomain'
