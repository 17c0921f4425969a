import { renderPage, type Screens } from '@/frame/render'

export const designSystemScreens = {
  designSystem: renderPage(() => import('./designSystem.vue')),
  styleResources: renderPage(() => import('./styleResources.vue')),
} satisfies Screens
