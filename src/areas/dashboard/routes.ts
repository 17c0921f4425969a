import { renderLayoutH, type Screens } from '@/frame/render'
import { askForHome } from './asking'

export const dashboardScreens = {
  dashboardProfessional: {
    ...renderLayoutH(() => import('./dashboardProfessional.vue')),
    askAhead: askForHome,
  },
  professionalMore: renderLayoutH(() => import('./professionalMore.vue')),
} satisfies Screens
