import { renderLayoutH, type Screens } from '@/frame/render'
import { subscribeMonth } from './month'
import { preloadTimeline } from './timeline'

/** Loads the home page and, at the same time, its data. */
const home = () => {
  preloadTimeline()
  return import('./dashboardClient.vue')
}

export const homeScreens = {
  dashboardClient: renderLayoutH(home),
  dashboardClientPast: renderLayoutH(() => import('./dashboardClientPast.vue')),
  scheduleClient: { ...renderLayoutH(() => import('./scheduleClient.vue')), askAhead: subscribeMonth },
  clientMore: renderLayoutH(() => import('./clientMore.vue')),
  editProfile: renderLayoutH(() => import('./editProfile.vue')),
  newCustomEventClient: renderLayoutH(() => import('./newCustomEventClient.vue')),
  viewCustomEventClient: renderLayoutH(() => import('./viewCustomEventClient.vue')),
} satisfies Screens
