import { renderLayoutH, type Screens } from '@/core/routing/render'

export const bookingScreens: Screens = {
  bookSessions: renderLayoutH(() => import('./bookSessions.vue')),
  liveSessionViewClient: renderLayoutH(() => import('./liveSessionViewClient.vue')),
}
