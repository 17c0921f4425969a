import { renderLayoutH, type Screens } from '@/core/routing/render'

export const landingScreens: Screens = {
  landingTrainers: renderLayoutH(() => import('./landingTrainers.vue')),
  landingCustom: renderLayoutH(() => import('./landingCustom.vue')),
}
