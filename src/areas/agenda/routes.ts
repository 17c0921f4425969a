import { renderLayoutH, type Screens } from '@/frame/render'
import { askForAgenda } from './asking'

const modals = () => import('./agendaModals.vue')

export const agendaScreens = {
  agenda: { ...renderLayoutH(() => import('./agenda.vue'), modals), askAhead: askForAgenda },
  sessionsView: renderLayoutH(
    () => import('./agendaSessions.vue'),
    () => import('./sessionsViewModals.vue'),
  ),
  activityHistory: renderLayoutH(
    () => import('./history/activityHistory.vue'),
    () => import('./history/filterActivityHistoryModal.vue'),
  ),
  createEvent: renderLayoutH(() => import('./items/createEventFlow.vue')),
  scheduleProfessional: renderLayoutH(() => import('./scheduleProfessional.vue'), modals),
} satisfies Screens
