export { isActiveRoute, isActiveRouteBoolean, pathFor, pathForWithParams } from './activeRoute'
export { ROUTES, type Audience, type RouteName } from '@/both/routes'
export {
  go,
  goBack,
  homeOfRole,
  isOpenToVisitors,
  pageAbove,
  router,
  showOnRoutes,
  type LazyComponent,
  type Rendering,
} from './router'
export { isReturning } from './returning'
