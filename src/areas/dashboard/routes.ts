import { renderLayoutH, type Screens } from '@/frame/render'
import { loadHomeData } from './homeData'

export const dashboardScreens = {
  dashboardProfessional: {
    ...renderLayoutH(() => import('./dashboardProfessional.vue')),
    askAhead: loadHomeData,
  },
  professionalMore: renderLayoutH(() => import('./professionalMore.vue')),
} satisfies Screens
