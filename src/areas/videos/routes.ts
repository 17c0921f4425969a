import { renderLayoutH, renderLayoutLibrary, type Screens } from '@/frame/render'

export const videoScreens = {
  libraryVideoSessions: renderLayoutLibrary(
    () => import('./libraryVideoSessions.vue'),
    () => import('./viewVideoSessionModal.vue'),
  ),
  videoSessionsForClient: renderLayoutH(() => import('./videoSessionsForClient.vue')),
  videoSessionsForClientView: renderLayoutH(() => import('./videoSessionsForClientView.vue')),
} satisfies Screens
