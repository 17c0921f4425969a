import { renderLayoutProgram, type Screens } from '@/core/routing/render'

export const calendarScreens: Screens = {
  clientPlanification: renderLayoutProgram(() => import('./planification/clientPlanification.vue')),
}
