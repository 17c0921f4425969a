import { renderLayoutH, type Screens } from '@/core/routing/render'

export const agendaItemScreens: Screens = {
  createEvent: renderLayoutH(() => import('./createEventFlow.vue')),
}
