import { renderLayoutH, type Screens } from '@/frame/render'

export const bookingScreens = {
  appointments: renderLayoutH(() => import('./appointments.vue')),
  createAppointment: renderLayoutH(() => import('./createAppointment.vue')),
  liveSessions: renderLayoutH(() => import('./liveSessions.vue')),
  appointmentViewClient: renderLayoutH(() => import('./appointmentViewClient.vue')),
  bookSessions: renderLayoutH(() => import('./bookSessions.vue')),
  liveSessionViewClient: renderLayoutH(() => import('./liveSessionViewClient.vue')),
  politicaDeCancelaciónCiente: renderLayoutH(() => import('./politicaDeCancelacionCiente.vue')),
} satisfies Screens
