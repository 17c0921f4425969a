import { renderLayoutH, type Screens } from '@/core/routing/render'

export const homeScreens: Screens = {
  dashboardClient: renderLayoutH(() => import('./dashboardClient.vue')),
  dashboardClientPast: renderLayoutH(() => import('./dashboardClientPast.vue')),
  scheduleClient: renderLayoutH(() => import('./scheduleClient.vue')),
  clientMore: renderLayoutH(() => import('./clientMore.vue')),
  editProfile: renderLayoutH(() => import('./editProfile.vue')),
  newCustomEventClient: renderLayoutH(() => import('./newCustomEventClient.vue')),
  viewCustomEventClient: renderLayoutH(() => import('./viewCustomEventClient.vue')),
}
