import { renderLayoutH, type Screens } from '@/core/routing/render'

export const bookingScreens: Screens = {
  liveSessionViewClient: renderLayoutH(() => import('./liveSessionViewClient.vue')),
}
