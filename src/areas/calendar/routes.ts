import { renderLayoutProgram, type Screens } from '@/core/routing/render'
import { askForClientsMonth } from './planification/months'

export const calendarScreens = {
  clientPlanification: {
    ...renderLayoutProgram(() => import('./planification/clientPlanification.vue')),
    askAhead: askForClientsMonth,
  },
} satisfies Screens
