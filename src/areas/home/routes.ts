import { renderLayoutH, type Screens } from '@/core/routing/render'

export const homeScreens: Screens = {
  dashboardClient: renderLayoutH(() => import('./dashboardClient.vue')),
  dashboardClientPast: renderLayoutH(() => import('./dashboardClientPast.vue')),
}
