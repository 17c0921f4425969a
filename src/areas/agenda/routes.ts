import { renderLayoutH, type Screens } from '@/frame/render'
import { askForAgenda } from './overview/asking'

const filter = () => import('./filter/filterAgendaModal.vue')

export const agendaScreens = {
  agenda: { ...renderLayoutH(() => import('./overview/agenda.vue'), filter), askAhead: askForAgenda },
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
