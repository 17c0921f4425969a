import { renderLayoutH, type Screens } from '@/frame/render'
import { preloadAgenda } from './overview/subscriptions'

const filter = () => import('./filter/filterAgendaModal.vue')

export const agendaScreens = {
  agenda: { ...renderLayoutH(() => import('./overview/agenda.vue'), filter), askAhead: preloadAgenda },
  sessionsView: renderLayoutH(
    () => import('./sessions/agendaSessions.vue'),
    () => import('./sessions/sessionsViewModals.vue'),
  ),
  activityHistory: renderLayoutH(
    () => import('./history/activityHistory.vue'),
    () => import('./history/filterActivityHistoryModal.vue'),
  ),
  createEvent: renderLayoutH(() => import('./items/createEventFlow.vue')),
  scheduleProfessional: renderLayoutH(() => import('./overview/scheduleProfessional.vue'), filter),
} satisfies Screens
