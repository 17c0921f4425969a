import { renderLayoutH, type Screens } from '@/core/routing/render'

export const bookingScreens: Screens = {
  appointments: renderLayoutH(() => import('./appointments.vue')),
  createAppointment: renderLayoutH(() => import('./createAppointment.vue')),
  appointmentViewClient: renderLayoutH(() => import('./appointmentViewClient.vue')),
  bookSessions: renderLayoutH(() => import('./bookSessions.vue')),
  liveSessionViewClient: renderLayoutH(() => import('./liveSessionViewClient.vue')),
}
