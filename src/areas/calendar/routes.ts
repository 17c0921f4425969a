import { renderLayoutProgram, type Screens } from '@/frame/render'
import { preloadClientMonth } from './planification/monthSubscriptions'

export const calendarScreens = {
  clientPlanification: {
    ...renderLayoutProgram(() => import('./planification/clientPlanification.vue')),
    askAhead: preloadClientMonth,
  },
} satisfies Screens
