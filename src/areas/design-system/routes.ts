import { renderPage, type Screens } from '@/core/routing/render'

export const designSystemScreens: Screens = {
  designSystem: renderPage(() => import('./designSystem.vue')),
  styleResources: renderPage(() => import('./styleResources.vue')),
}
