import { subscribe } from '@/core/connection'
import { renderLayoutH, renderLayoutLanding, type Screens } from '@/frame/render'

export const landingScreens = {
  landingTrainers: {
    ...renderLayoutLanding(() => import('./landingTrainers.vue')),
    askAhead: ({ subdomain }) => subscribe('profesionalExposedLanding', () => [String(subdomain)]),
  },
  landingCustom: renderLayoutH(() => import('./landingCustom.vue')),
} satisfies Screens
