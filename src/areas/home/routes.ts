import { renderLayoutH, type Screens } from '@/frame/render'
import { subscribeMonth } from './month'

const home = async () => {
  const [screen, { askAhead }] = await Promise.all([import('./dashboardClient.vue'), import('./timeline')])
  askAhead()
  return screen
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
