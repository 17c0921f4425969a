import { renderLayoutProgram, type Screens } from '@/frame/render'
import { askForClientsMonth } from './planification/months'

export const calendarScreens = {
  clientPlanification: {
    ...renderLayoutProgram(() => import('./planification/clientPlanification.vue')),
    askAhead: askForClientsMonth,
  },
} satisfies Screens
