import { renderLayoutH, type Screens } from '@/core/routing/render'

export const sessionTypeScreens = {
  sessionTypes: renderLayoutH(
    () => import('./sessionTypesView.vue'),
    () => import('./sessionTypesModals.vue'),
  ),
} satisfies Screens
