export {
  isActiveRoute,
  isActiveRouteBoolean,
  pathFor,
  pathForWithParams,
  pathForWithQueryParams,
} from './activeRoute'
export { PATHS, type RouteName } from './paths'
export { go, homeOfRole, router } from './router'
export { getSubdomain } from './subdomain'
