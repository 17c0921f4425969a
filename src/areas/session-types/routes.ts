import { renderLayoutH, type Screens } from '@/frame/render'

export const sessionTypeScreens = {
  sessionTypes: renderLayoutH(
    () => import('./sessionTypesView.vue'),
    () => import('./sessionTypesModals.vue'),
  ),
} satisfies Screens
